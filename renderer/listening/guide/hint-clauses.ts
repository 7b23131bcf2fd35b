/** Some words up to the signs that end a clause, with the blanks behind them. */
const CLAUSE = /[^。，、！？,.!?]+[。，、！？,.!?]*\s*/g;

export interface HintClause {
  readonly clause: string;
  /** A space follows; some scripts have none. */
  readonly spaced: boolean;
}

/** The pieces in which a hint is read. */
export const hintClauses = (text: string): readonly HintClause[] =>
  (text.match(CLAUSE) ?? [text]).map((piece) => ({ clause: piece.trimEnd(), spaced: /\s$/.test(piece) }));
