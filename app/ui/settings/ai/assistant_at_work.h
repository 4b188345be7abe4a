#pragma once
class ProviderContainer;

// Whether a reply is being written or confirmed changes are being carried out, which nothing may disturb. Then it has
// told the user so.
bool assistantIsAtWork(ProviderContainer &container);
