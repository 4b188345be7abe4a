#!/usr/bin/env python3
"""Makes the C++ records and clients of openapi.yaml.

generate.py openapi.yaml OUT [--list]: writes into the folder OUT; --list only names the files it would write.
"""
import re
import sys
from pathlib import Path

import yaml

RESERVED = {"new", "delete", "default", "register", "operator", "private", "public", "class", "export", "union"}
NOTE = "// Made from api/openapi.yaml by api/generate.py.\n"
METHODS = ("get", "post", "put", "patch", "delete")


def upper(name):
    return name[0].upper() + name[1:]


def member(name):
    return name + "_" if name in RESERVED else name


def enumerator(text):
    return "".join(upper(part.lower() if part.isupper() else part) for part in text.split("_"))


class Api:
    """The document, and the place of each schema."""

    def __init__(self, document):
        self.document = document
        self.schemas = document["components"]["schemas"]
        self.operations = {tag["name"]: [] for tag in document["tags"]}
        for path, item in document["paths"].items():
            for method in METHODS:
                if method in item:
                    self.operations[item[method]["tags"][0]].append(Operation(self, path, method, item[method]))
        self.files = {}  # file name -> its tags
        for tag in document["tags"]:
            self.files.setdefault(tag["x-file"], []).append(tag["name"])
        self.read = set()  # models of replies: the ones that reach QML
        self.file_of = {}
        for file, tags in self.files.items():
            for operation in (operation for tag in tags for operation in self.operations[tag]):
                for schema in (operation.reply, operation.body):
                    for name in self.reach(schema):
                        self.file_of.setdefault(name, file)
                self.read.update(self.reach(operation.reply))
        unused = [name for name in self.schemas if self.is_model(name) and name not in self.file_of]
        if unused:
            sys.exit(f"openapi.yaml: no operation uses {', '.join(unused)}")

    def resolve(self, node):
        while "$ref" in node:
            target = self.document
            for key in node["$ref"].removeprefix("#/").split("/"):
                target = target[key]
            node = target
        return node

    @staticmethod
    def name_of(schema):
        """The name of a schema that is a reference, also of one wrapped in allOf to carry more."""
        if "allOf" in schema:
            schema = schema["allOf"][0]
        return schema["$ref"].rsplit("/", 1)[1] if "$ref" in schema else None

    def is_model(self, name):
        return self.schemas[name]["type"] == "object"

    def is_enumeration(self, name):
        return "enum" in self.schemas[name]

    def parts(self, schema):
        """What a schema is made of, one level down."""
        for key in ("items", "additionalProperties"):
            if isinstance(schema.get(key), dict):
                yield schema[key]
        yield from schema.get("properties", {}).values()

    def reach(self, schema):
        """The models that a schema is made of, the inner ones first."""
        if schema is None:
            return []
        name = self.name_of(schema)
        if name:
            schema = self.schemas[name]
        found = [inner for part in self.parts(schema) for inner in self.reach(part)]
        return list(dict.fromkeys(found + ([name] if name and self.is_model(name) else [])))

    def type(self, schema):
        name = self.name_of(schema)
        if name:
            return name
        kind = (schema.get("type"), schema.get("format"))
        if kind[0] == "array":
            return f"QList<{self.type(schema['items'])}>"
        if kind[0] == "object":
            values = schema.get("additionalProperties")
            return f"QMap<QString, {self.type(values)}>" if values else "Json"
        return {("string", None): "QString", ("string", "date-time"): "DateTime", ("integer", None): "int",
                ("integer", "int64"): "qint64", ("number", "double"): "double", ("boolean", None): "bool"}[kind]


class Operation:
    def __init__(self, api, path, method, node):
        self.api, self.path, self.method = api, path, method
        self.name = member(node["operationId"])
        self.summary = node["summary"]
        parameters = [api.resolve(parameter) for parameter in node.get("parameters", [])]
        self.path_parameters = [p for p in parameters if p["in"] == "path"]
        self.query = [p for p in parameters if p["in"] == "query" and not p.get("x-unused")]
        self.free_query = [p for p in self.query if not self.fixed(p)]
        content = node.get("requestBody", {}).get("content", {})
        self.body = content.get("application/json", {}).get("schema")
        self.form = content.get("multipart/form-data")
        success = next(reply for status, reply in node["responses"].items() if status.startswith("2"))
        self.reply = success.get("content", {}).get("application/json", {}).get("schema")

    @staticmethod
    def fixed(parameter):
        values = parameter["schema"].get("enum", [])
        return values[0] if len(values) == 1 else None

    def reply_type(self):
        if self.reply is None:
            return ""
        # Nobody reads the entries of these, so a bad one must not fail the operation.
        return self.api.type(self.reply).replace("QMap<QString, bool>", "FlagMap")

    def query_type(self):
        return upper(self.name.rstrip("_")) + "Query"

    def query_field(self, parameter):
        """Type and default of a query parameter."""
        kind, default = self.api.type(parameter["schema"]), parameter["schema"].get("default")
        if default is not None:
            return kind, literal(default)
        if parameter.get("required"):
            return kind, {"int": "0", "bool": "false"}.get(kind)
        return f"std::optional<{kind}>", "{}"

    def arguments(self, with_defaults):
        """Body first, then what the path names, then the query."""
        result = []
        if self.body:
            result.append(f"{self.api.type(self.body)} request")
        if self.form:
            result += [f"QByteArray {name}" for name in self.form["schema"]["properties"]]
        result += [f"{self.api.type(p['schema'])} {p['name']}" for p in self.path_parameters]
        if len(self.free_query) == 1:
            parameter = self.free_query[0]
            kind, default = self.query_field(parameter)
            optional = with_defaults and not parameter.get("required")
            result.append(f"{kind} {parameter['name']}" + (f" = {default}" if optional else ""))
        elif self.free_query:
            result.append(f"{self.query_type()} query")
        return ", ".join(result)

    def declaration(self):
        lines = [f"    // {self.summary}. {self.method.upper()} {self.path}"]
        lines.append(f"    Task<{self.reply_type()}> {self.name}({self.arguments(True)}) const;")
        return lines

    def query_struct(self):
        if len(self.free_query) < 2:
            return []
        lines = [f"    struct {self.query_type()}", "    {"]
        for parameter in self.free_query:
            kind, default = self.query_field(parameter)
            value = f" = {default}" if default not in (None, "{}") else ""
            # Without an initialiser of its own, leaving an optional out would be a warning.
            value = " = {}" if default == "{}" else value
            lines.append(f"        {kind} {parameter['name']}{value};{comment(parameter)}")
        return lines + ["    };"]

    def definition(self, client):
        path = re.sub(r"{(\w+)}", r'" + pathSegment(\1) + "', self.path)
        path = f'"{path}"'.replace(' + ""', "")
        lines = [f"Task<{self.reply_type()}> {client}::{self.name}({self.arguments(False)}) const", "{"]
        lines.append(f'    ApiRequest out("{self.method.upper()}", {path});')
        for parameter in self.query:
            name, fixed = parameter["name"], self.fixed(parameter)
            value = literal(fixed) if fixed is not None else name if len(self.free_query) == 1 else f"query.{name}"
            lines.append(f'    out.query("{name}", {value});')
        if self.body:
            lines.append("    out.body(request);")
        for name in self.form["schema"]["properties"] if self.form else ():
            encoding = self.form["encoding"][name]
            lines.append(f'    out.form("{name}", "{encoding["x-file-name"]}", "{encoding["contentType"]}", {name});')
        if self.reply is None:
            lines.append("    co_await out.sendTo(m_http);")
        else:
            lines += [f"    {self.reply_type()} reply{{}};",
                      "    co_await out.sendTo(m_http, [&reply](const Json &json) { readJson(json, reply); });",
                      "    co_return reply;"]
        return lines + ["}"]


def literal(value):
    if isinstance(value, bool):
        return str(value).lower()
    return f'u"{value}"_s' if isinstance(value, str) else str(value)


def comment(node):
    return f" // {node['description']}" if "description" in node else ""


def enumerations(api):
    names = [name for name in api.schemas if api.is_enumeration(name)]
    out = [NOTE + "#pragma once", '#include "api/enum_text.h"', "", "#include <QtQml/qqmlregistration.h>", "",
           "// In QML: Api.AuthoredFeedbackKind.Wordbook", "namespace Api {", "Q_NAMESPACE", "QML_ELEMENT",
           'Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")']
    for name in names:
        schema = api.schemas[name]
        members = [enumerator(text) for text in schema["enum"]] + ["Unknown"] * schema.get("x-unknown", False)
        out += [f"enum class {name} {{ {', '.join(members)} }};", f"Q_ENUM_NS({name})"]
    out += ["} // namespace Api", ""] + [f"using Api::{name};" for name in names] + [""]
    for name in names:
        texts = api.schemas[name]["enum"]
        unknown = str(api.schemas[name].get("x-unknown", False)).lower()
        quoted = ", ".join(f'"{text}"' for text in texts)
        out += [f"inline constexpr EnumTexts textsOf{name}{{", f'    "{name}", {{{quoted}}}, {len(texts)}, {unknown}}};',
                f"template <> inline constexpr const EnumTexts *enumTexts<{name}> = &textsOf{name};"]
    return "\n".join(out) + "\n"


class Model:
    def __init__(self, api, name):
        self.api, self.name = api, name
        schema = api.schemas[name]
        required = schema.get("required", [])
        # Sorted by character code: writers promise this order.
        self.fields = [(key, schema["properties"][key], key in required) for key in sorted(schema["properties"])]

    def type(self, schema, required):
        kind = self.api.type(schema)
        return kind if required else f"std::optional<{kind}>"

    def shown_type(self, schema, required):
        """What QML gets for a field that it cannot read as it is."""
        return "QVariant" if not required else "QDateTime" if self.api.type(schema) == "DateTime" else None

    def declaration(self):
        in_qml = self.name in self.api.read
        out = [f"struct {self.name}", "{"]
        members, getters = [], []
        for key, schema, required in self.fields:
            kind, name = self.type(schema, required), member(key)
            initial = {"int": " = 0", "qint64": " = 0", "double": " = 0", "bool": " = false",
                       "Json": " = Json::object()"}.get(kind, "")
            if "default" in schema:
                initial = f" = {literal(schema['default'])}"
            elif not required or self.api.name_of(schema):
                initial = " = {}"
            members.append(f"    {kind} {name}{initial};{comment(schema)}")
            if in_qml and "QMap" not in kind:  # maps are for C++
                shown = self.shown_type(schema, required)
                if shown:
                    getters.append(f"    {shown} {key}InQml() const;")
                access = f"READ {key}InQml" if shown else f"MEMBER {name}"
                out.append(f"    Q_PROPERTY({shown or kind} {key} {access} CONSTANT)")
        if in_qml:
            out[2:2] = ["    Q_GADGET"]
            out += getters + ["public:"]
        out += members + ["", f"    static {self.name} fromJson(const Json &json);", "    void writeTo(Json &json) const;",
                          f"    bool operator==(const {self.name} &) const = default;", "};", ""]
        return out

    def definition(self):
        name = self.name
        out = [f"{name} {name}::fromJson(const Json &json)", "{", f'    JsonReader in(json, "{name}");', f"    {name} out;"]
        for wanted in (True, False):
            out += [f'    in.{"required" if required else "optional"}("{key}", out.{member(key)});'
                    for key, _, required in self.fields if required == wanted]
        out += ["    return out;", "}", "", f"void {name}::writeTo(Json &json) const", "{",
                f"    JsonWriter out(json, {len(self.fields)});"]
        out += [f'    out.add("{key}", {member(key)});' for key, _, _ in self.fields]
        out += ["}", ""]
        if name in self.api.read:
            out += [f"{shown} {name}::{key}InQml() const {{ return inQml({member(key)}); }}"
                    for key, schema, required in self.fields
                    if "QMap" not in self.type(schema, required) and (shown := self.shown_type(schema, required))]
        return out + [""]


def own_texts(api, names):
    """Plain strings with a name that these models use."""
    used = {api.name_of(schema) for name in names for schema in api.schemas[name]["properties"].values()} - {None}
    return sorted(name for name in used if not api.is_model(name) and not api.is_enumeration(name))


def records(api, file):
    """Header and source with the models of a file; nothing when it has none."""
    names = []
    for tag in api.files[file]:
        for operation in api.operations[tag]:
            for schema in (operation.reply, operation.body):
                names += [name for name in api.reach(schema) if api.file_of[name] == file]
    names = list(dict.fromkeys(names))
    if not names:
        return None, None
    others = {api.file_of[inner] for name in names for inner in api.reach({"$ref": "/" + name})} - {file}
    header = [NOTE + "#pragma once", '#include "api/enumerations.h"', '#include "api/json.h"']
    header += [f'#include "api/{other}.h"' for other in sorted(others)] + ["", "#include <QVariant>", ""]
    header += [f"using {name} = OwnText<struct {name}Kind>;" for name in own_texts(api, names)]
    source = [NOTE + f'#include "api/{file}.h"', '#include "api/in_qml.h"', ""]
    for name in names:
        header += Model(api, name).declaration()
        source += Model(api, name).definition()
    if any(name in api.read for name in names):
        source.append(f'#include "moc_{file}.cpp"')
    return "\n".join(header).rstrip() + "\n", "\n".join(source).rstrip() + "\n"


def clients(api, file):
    tags = api.files[file]
    needed = {api.file_of[name] for tag in tags for operation in api.operations[tag]
              for schema in (operation.reply, operation.body) for name in api.reach(schema)}
    header = [NOTE + "#pragma once", '#include "api/enumerations.h"']
    header += [f'#include "api/{other}.h"' for other in sorted(needed)]
    header += ['#include "platform/async/task.h"', "", "#include <memory>", "", "class HttpClient;", ""]
    source = [NOTE + f'#include "api/{file}_client.h"', '#include "api/request.h"', ""]
    for tag in tags:
        client = upper(tag) + "Client"
        description = next(t["description"] for t in api.document["tags"] if t["name"] == tag)
        header += [f"// {upper(description)}.", f"class {client}", "{", "public:",
                   f"    explicit {client}(std::shared_ptr<HttpClient> http) : m_http(std::move(http)) {{}}", ""]
        for operation in api.operations[tag]:
            header += operation.query_struct() + operation.declaration()
            source += operation.definition(client) + [""]
        header += ["", "private:", "    const std::shared_ptr<HttpClient> m_http;", "};", ""]
    return "\n".join(header).rstrip() + "\n", "\n".join(source).rstrip() + "\n"


def aggregate(api):
    names = [tag["name"] for tag in api.document["tags"]]
    header = [NOTE + "#pragma once", "#include <memory>", "", "class HttpClient;"]
    header += [f"class {upper(name)}Client;" for name in names]
    header += ["", "// Every client over one HTTP client, each made at its first use and kept.", "class TamiroApiClient",
               "{", "public:", "    explicit TamiroApiClient(std::shared_ptr<HttpClient> http);",
               "    ~TamiroApiClient();", ""]
    header += [f"    std::shared_ptr<{upper(name)}Client> {name}() const;" for name in names]
    header += ["", "private:", "    const std::shared_ptr<HttpClient> m_http;"]
    header += [f"    mutable std::shared_ptr<{upper(name)}Client> m_{name};" for name in names] + ["};"]
    source = [NOTE + '#include "api/tamiro_api_client.h"'] + [f'#include "api/{file}_client.h"' for file in api.files]
    source += ["", "template <typename Client>",
               "static std::shared_ptr<Client> kept(std::shared_ptr<Client> &slot, const std::shared_ptr<HttpClient> &http)",
               "{", "    if (!slot)", "        slot = std::make_shared<Client>(http);", "    return slot;", "}", "",
               "TamiroApiClient::TamiroApiClient(std::shared_ptr<HttpClient> http) : m_http(std::move(http)) {}",
               "TamiroApiClient::~TamiroApiClient() = default;", ""]
    for name in names:
        client = upper(name) + "Client"
        source.append(f"std::shared_ptr<{client}> TamiroApiClient::{name}() const {{ return kept(m_{name}, m_http); }}")
    return "\n".join(header) + "\n", "\n".join(source) + "\n"


def generate(api):
    """Every file by its name."""
    files = {"enumerations.h": enumerations(api)}
    files["tamiro_api_client.h"], files["tamiro_api_client.cpp"] = aggregate(api)
    for file in api.files:
        files[f"{file}.h"], files[f"{file}.cpp"] = records(api, file)
        files[f"{file}_client.h"], files[f"{file}_client.cpp"] = clients(api, file)
    return {name: text for name, text in files.items() if text}


def main():
    document, out = Path(sys.argv[1]), Path(sys.argv[2])
    files = generate(Api(yaml.load(document.read_text("utf-8"), getattr(yaml, "CSafeLoader", yaml.SafeLoader))))
    if "--list" in sys.argv:
        print(";".join(str(out / name) for name in files), end="")
        return
    out.mkdir(parents=True, exist_ok=True)
    for name, text in files.items():
        path = out / name
        # An unchanged file keeps its time, so that nothing is compiled for it.
        if not path.exists() or path.read_text("utf-8") != text:
            path.write_text(text, "utf-8")


if __name__ == "__main__":
    main()
