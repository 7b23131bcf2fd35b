/**
 * Something that a user says to the assistant, and what a good colleague who knows just `world.ts` would answer or do.
 * Each is said in a chat of its own, in the world as it is there. Contents of to-dos are compared without regard to
 * capitals, and a `due` that names only a day leaves the time free.
 */
export interface Everyday {
  readonly say: string;
  /** What was said and answered in the same chat before, if that matters. */
  readonly after?: string;
  /** What a colleague would do, in a few words, for a human reader. */
  readonly wants: string;
  /** The answer, together with the cards below it, holds each of these, without regard to capitals; of an inner list, one is enough. */
  readonly says?: readonly (string | readonly string[])[];
  /** And none of these. */
  readonly never?: readonly string[];
  /** To-dos as they are afterwards, as far as they matter: `due` as '2027-01-15' or '2027-01-15 09:00'. */
  readonly todo?: {
    /** Or one of several wordings. */
    readonly content: string | readonly string[];
    readonly due?: string;
    readonly done?: boolean;
    readonly repeats?: string;
    readonly gone?: boolean;
  };
  /** The answer asks back, as nobody can know what is meant. Nothing is changed. */
  readonly asks?: true;
  /** The answer says that it can't do or find this. Nothing is changed. */
  readonly cannot?: true;
  /** The message is kept to be found again later. */
  readonly isNote?: boolean;
}
