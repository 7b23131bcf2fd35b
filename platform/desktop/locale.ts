/** The system's language and region as a BCP 47 tag. */
export function systemLocale(): string {
  return new Intl.Locale(Intl.DateTimeFormat().resolvedOptions().locale).baseName;
}
