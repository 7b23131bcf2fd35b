/** The system's language and region as a BCP 47 tag. Chromium's start waits for it, and of all that knows it, the rules of plurals are there first. */
export function systemLocale(): string {
  return new Intl.Locale(new Intl.PluralRules().resolvedOptions().locale).baseName;
}
