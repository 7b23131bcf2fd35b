/** What a recap says, made of nothing but the words of its session. */

/** A part of the session that was about one thing, with what was said about it. */
export interface RecapChapter {
  readonly title: string;
  /** As they were said. */
  readonly points: readonly string[];
}

export interface RecapText {
  /** "low_signal" has a summary only, and "no_signal" nothing. */
  readonly content_state: 'substantive' | 'low_signal' | 'no_signal';
  readonly title: string;
  /** Markdown, as the body is. */
  readonly summary: string;
  readonly body: string;
  readonly chapters: readonly RecapChapter[];
}
