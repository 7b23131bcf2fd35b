/** Something that another tool knows about the user. */
export interface ImportedFact {
  /** The heading under which the tool has it, in any words; nothing where it has none. */
  readonly heading: string;
  /** Plain text of one line. */
  readonly text: string;
}

/**
 * How an import adds its facts, in one write: `context.aboutYou.addImported`. `label` names the tool, such as "Claude Code".
 * Answers how many were new in each section, by its key. What was there already isn't added again.
 */
export type AddImported = (account: number, facts: readonly ImportedFact[], label: string) => Readonly<Record<string, number>>;
