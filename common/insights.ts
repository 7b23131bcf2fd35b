/**
 * What Zelu noticed across meetings, as the agent server tells it. It keeps one insight for each subject. Times are in seconds.
 * Other servers may know further types, styles and kinds of sources than those that are named here.
 */

export interface InsightSource {
  /** "listening", "meeting", "task", "topic", "memory", "chat" or "public". */
  readonly type: string;
  readonly label: string;
  /** The id of what it is, or its address on the web. */
  readonly ref: string;
  /** Who has published it, for what stands on the web. */
  readonly publisher?: string;
  /** Of the first source only: the address of a picture. */
  readonly thumbnail_url?: string;
}

export interface InsightTopic {
  readonly id: string;
  readonly name: string;
}

/** The content is Markdown. */
export interface InsightPassage {
  readonly heading?: string;
  readonly content: string;
}

/** A part of the reasoning. The content is Markdown, but plain text where the tone is "muted". */
export interface InsightBlock extends Partial<InsightPassage> {
  /** "section", "steps", "callout", "question", "text" or "image". */
  readonly style: string;
  readonly label?: string;
  readonly tone?: string;
  readonly items?: readonly InsightPassage[];
  readonly blocks?: readonly InsightBlock[];
  readonly image_url?: string;
  readonly source_ref?: string;
}

/** Something that the assistant can do next. */
export interface InsightStep {
  readonly id?: string;
  readonly label: string;
  /** What the assistant is asked, where that isn't the label. */
  readonly message?: string;
  readonly handoff_context?: Readonly<Record<string, unknown>>;
}

interface InsightBase {
  readonly id: string;
  /** "deep_think", "next_direction" or "signals". */
  readonly type: string;
  readonly type_label?: string;
  readonly title: string;
  /** Markdown. */
  readonly summary: string;
  readonly why_now?: InsightPassage | null;
  readonly created_at?: number;
  readonly time_label?: string;
  /** The first source, and how many there are. */
  readonly source?: { readonly primary?: InsightSource | null; readonly count: number } | null;
  /** Another one means that it was written anew. What the user corrects doesn't count. */
  readonly display_revision: number;
}

export interface InsightCard extends InsightBase {
  readonly read: boolean;
  readonly tags?: readonly string[];
}

export interface InsightListRequest {
  readonly status: 'active' | 'archived';
  readonly timezone: string;
}

export interface InsightList {
  /** The newest first. */
  readonly items: readonly InsightCard[];
}

export interface InsightDetailRequest {
  readonly insight_id: string;
  readonly read_mode?: 'explicit';
}

export interface InsightDetail extends InsightBase {
  readonly hero?: InsightPassage | null;
  readonly thinking: readonly InsightBlock[];
  readonly related_topics: readonly InsightTopic[];
  readonly primary_topic?: InsightTopic | null;
  readonly next_actions?: readonly InsightStep[];
  /** Those of older servers: each is a label and what the assistant is asked. */
  readonly actions?: readonly string[];
  readonly sources: readonly InsightSource[];
}

/** What the user thinks of an insight, as it is sent to "/feedback/content". The insight is archived by it. */
export interface InsightFeedback {
  /** Names the event, so that it counts once however often it is sent. */
  readonly client_event_id: string;
  readonly target: { readonly type: 'insight'; readonly insight_id: string };
  readonly feedback_kind: 'negative';
  /** After "not_relevant" and "known", its subject brings no other insight. */
  readonly reason_codes: readonly ['already_thinking' | 'not_now' | 'not_relevant' | 'known' | 'weak_sources'];
}
