/** Where the first of a month isn't a mere 1, which the platform's own dates don't know. */
const FIRST_DAYS: Readonly<Record<string, string>> = { fr: '1er', 'pt-BR': '1º' };

/** The day of a month, as the language writes it beside the month or alone. */
export const writeDay = (day: string | number, language: string): string => (Number(day) === 1 && FIRST_DAYS[language]) || String(day);
