import type { HomeAgenda } from './calendar/agenda.ts';

/** All that the home page shows for accounts without the feed, as the agent server tells it. Times are in seconds. */

export interface DesktopHomeRequest {
  readonly timezone: string;
}

/** "unavailable" where it could not be read. */
type SectionStatus = 'ok' | 'unavailable';

export interface DesktopHomeTask {
  readonly id: string;
  readonly title: string;
  /** "completed", or the task's status. */
  readonly kind: string;
  readonly task: { readonly status: string; readonly finished_at?: number | null; readonly triggered_at?: number | null };
}

export interface DesktopHomeOutput {
  readonly output_id: string;
  readonly title: string;
  readonly markdown?: string;
  readonly created_at: number;
  /** The day on which it came, written "2026-12-31". */
  readonly output_date: string;
  /** "task", "artifact" or "artifact_edit" for what has a page of its own. */
  readonly type: string;
  /** Names the task or the file. */
  readonly id?: string | null;
}

export interface DesktopHomeRoutine {
  readonly id: string;
  readonly name?: string;
  /** A glyph's name. */
  readonly icon?: string;
  readonly icon_url?: string;
  /** The newest ones. */
  readonly outputs: readonly DesktopHomeOutput[];
  /** How many there are beside these. */
  readonly more_count?: number;
}

export interface DesktopHomeInsight {
  readonly insight_id: string;
  readonly insight_type: string;
  readonly title: string;
  /** Markdown. */
  readonly summary: string;
  readonly is_read: boolean;
  readonly thumbnail_url?: string;
}

export interface DesktopHome {
  readonly tasks: { readonly status: SectionStatus; readonly items: readonly DesktopHomeTask[] };
  readonly routine_updates: { readonly status: SectionStatus; readonly groups: readonly DesktopHomeRoutine[] };
  readonly insights: { readonly status: SectionStatus; readonly items: readonly DesktopHomeInsight[] };
  readonly agenda: HomeAgenda;
}
