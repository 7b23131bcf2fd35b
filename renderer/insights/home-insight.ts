/** An insight as a card of a list shows it. */
export interface HomeInsight {
  readonly id: string;
  readonly type: string;
  /** What its type is called. */
  readonly label: string;
  /** The name of the type's icon. */
  readonly icon: string;
  readonly title: string;
  /** Markdown. */
  readonly body: string;
  readonly summary?: string;
  readonly tags: readonly string[];
  readonly isRead: boolean;
  /** Only an address from which pictures may be shown. */
  readonly thumbnailUrl?: string;
}
