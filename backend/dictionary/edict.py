"""Reads EDICT, of which both dictionaries are made."""
import re
import subprocess

SPELLING_MARKS = re.compile(r"^(\((ateji|gikun|io|[iors][kK])\) )+")
COMMON = "(P)/"
RARE_KANJI = re.compile(r"\([rs]K\) ")


def analyse(terms, dictionary):
    """For each text its words as MeCab sees them: (surface, cost, base form, reading, part of speech, its kind)."""
    result = subprocess.run(["mecab", "-d", dictionary, "-b", "65536", "-F", "%m\t%c\t%f[6]\t%f[7]\t%f[0]\t%f[1]\n",
                             "-U", "%m\t20000\t%m\t%m\t?\t?\n", "-E", "\n"],
                            input="\n".join(terms) + "\n", capture_output=True, text=True, check=True)
    return [[line.split("\t") for line in words.split("\n") if line] for words in result.stdout.split("\n\n")]


def read_lines(path, mecab_dictionary):
    """Each line as (spelling, reading, what it says)."""
    lines = []
    with open(path, encoding="euc_jp", errors="replace") as file:
        next(file)  # its title
        for line in file:
            head, _, body = line.strip().partition(" /")
            term, _, reading = head.strip().partition(" [")
            lines.append((term, reading.rstrip("]") or term, body))
    return speak_of_words_in_kana(lines, mecab_dictionary)


def speak_of_words_in_kana(lines, mecab_dictionary):
    """Newer editions speak of spellings, not of words: 一寸 is rare, and not common, though everybody says ちょっと. Such a
    word is common when MeCab, which has learned from newspapers, knows it in kana."""
    def word(line):
        _, reading, body = line
        return reading, SPELLING_MARKS.sub("", body).removesuffix(COMMON)

    marked = {word(line) for line in lines if line[2].endswith(COMMON)}
    silent = {line for line in lines if "(uk)" in line[2] and "(rK)" in line[2] and word(line) not in marked}
    readings = sorted({reading for _, reading, _ in silent})
    known = {reading for reading, words in zip(readings, analyse(readings, mecab_dictionary))
             if len(words) == 1 and words[0][4] != "?"}
    for line in lines:
        term, reading, body = line
        if "(uk)" in body:
            body = RARE_KANJI.sub("", body)
        yield term, reading, body + (COMMON if line in silent and reading in known else "")
