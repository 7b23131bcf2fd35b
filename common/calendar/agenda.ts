/** The meetings of a day with what was prepared for them and what came of them, as the agent server tells it. Times are in seconds. */

export interface AgendaDayRequest {
  /** Written "2026-12-31". */
  readonly date: string;
  readonly timezone: string;
}

/** What came of a listening. It is sent back as it is to open it or to write it again. */
export interface AgendaRecap {
  readonly listening_chat_id: number;
  /** "session", "episode" or "manual". */
  readonly recap_kind: string;
  /** Null for the recap of the whole session. */
  readonly recap_id: string | null;
  readonly status: 'processing' | 'ready' | 'failed';
  readonly title: string;
  readonly summary: string;
  /** Names it among all recaps. */
  readonly object_id: string;
  /** Whether it can be written again. */
  readonly retryable: boolean;
  /** For the user, where the server has words for it. */
  readonly failure_message?: string;
}

export interface AgendaPreparation {
  readonly state: 'preparing' | 'ready' | 'failed';
  readonly resource?: { readonly resource_id: string; readonly title: string } | null;
  readonly retryable?: boolean;
  readonly failure_message?: string;
}

export interface AgendaMeeting {
  readonly occurrence_key: string;
  readonly title: string;
  readonly starts_at: number;
  readonly ends_at: number;
  readonly is_all_day: boolean;
  readonly prep?: AgendaPreparation | null;
  readonly recaps: readonly AgendaRecap[];
  /** Such as "prepare_with_zelu". */
  readonly available_actions?: readonly string[];
  /** A link of the application that does what the actions name. */
  readonly handoff_action?: string;
}

/** A listening that belongs to no meeting. */
export interface AgendaListening {
  readonly recap: AgendaRecap;
  readonly starts_at: number;
  readonly ends_at: number;
}

interface AgendaBase {
  readonly date: string;
  readonly listening_entries: readonly AgendaListening[];
  /** "partial" where some calendars could not be read, "failed" where none could. */
  readonly calendar_status?: 'ok' | 'partial' | 'failed';
}

export interface AgendaDay extends AgendaBase {
  readonly events: readonly AgendaMeeting[];
  readonly timezone: string;
  readonly generated_at: number;
  readonly source_watermarks: Readonly<Record<string, unknown>>;
}

/** The same for today, as it comes with the home page. */
export interface HomeAgenda extends AgendaBase {
  readonly items: readonly AgendaMeeting[];
}

export interface CalendarSync {
  /** The calendars that still can't be read. */
  readonly failed: readonly string[];
}
