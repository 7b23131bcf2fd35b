/**
 * The home page's feed as the agent server composes it. Times are in seconds. The server reads what was stored and numbers
 * each composition; pages keep the one that they show, and name it in all that they ask for.
 */

export type HomeFilter = { readonly filter: 'all' } | { readonly filter: 'routine'; readonly routine_id: string };

// What items point at

/** A result. It is sent back unchanged when somebody asks about it. */
export type HomeDelivery =
  | { readonly kind: 'routine_delivery'; readonly routine_id: string; readonly delivery_id: string }
  | { readonly kind: 'task_result'; readonly task_id: string };

export interface HomeRecording {
  /** "listening", or "legacy_chat" for one that is known by its chat only. */
  readonly namespace: string;
  readonly listening_id?: string | number;
  readonly listening_chat_id?: number;
}

export interface HomeRecapReference {
  readonly kind: 'recap';
  readonly recording: HomeRecording;
  /** Empty for the recap of the whole session. */
  readonly recap_id?: string | null;
  readonly display_revision: string | number;
}

export type HomeAnchor = { readonly kind: 'body' } | { readonly kind: 'artifact'; readonly artifact_id: string };

export type HomeDetailTarget =
  | {
      readonly kind: 'delivery';
      readonly delivery: HomeDelivery;
      readonly tab: 'body' | 'artifacts';
      readonly anchor?: HomeAnchor;
    }
  | { readonly kind: 'task'; readonly task_id: string }
  | { readonly kind: 'resource'; readonly resource_id: string }
  | { readonly kind: 'insight'; readonly insight_id: string; readonly display_revision: string | number }
  | { readonly kind: 'routine_info'; readonly template_id: string }
  | HomeRecapReference
  | { readonly kind: 'recap_routines'; readonly recap: HomeRecapReference }
  | { readonly kind: 'listening' | 'recap_history' };

export type HomeChatTarget =
  | {
      readonly kind: 'delivery';
      readonly delivery: HomeDelivery;
      readonly anchor: HomeAnchor;
      readonly chat_id: number | null;
      readonly chat_type: string;
      readonly message_id: number | null;
      /** Of a task that was begun in a routine's chat. */
      readonly owner_routine_id?: string;
    }
  | { readonly kind: 'recap'; readonly recap: HomeRecapReference }
  | { readonly kind: 'prep'; readonly resource_id: string }
  | { readonly kind: 'insight'; readonly insight_id: string };

export type HomeCommand =
  | { readonly kind: 'prepare_meeting' | 'start_listening'; readonly occurrence_id: string }
  | { readonly kind: 'retry_recap'; readonly recording: HomeRecording; readonly recap_id?: string | null };

export interface HomeChart {
  readonly chartType: string;
  readonly series: readonly number[];
  readonly labels?: readonly string[];
  readonly title?: string;
  readonly caption?: string;
}

export interface HomeArtifact {
  readonly artifact_id: string;
  readonly kind: 'file' | 'image' | 'link' | 'chart' | 'email' | 'message' | 'todo' | 'task';
  readonly title: string;
  readonly mime_type?: string;
  readonly size_bytes?: number;
  readonly snippet?: string;
  /** The address of a picture. */
  readonly thumbnail?: string;
  readonly task_status?: string;
  readonly chart?: HomeChart;
  readonly target:
    | { readonly kind: 'resource'; readonly resource_id: string }
    | { readonly kind: 'external_link'; readonly url: string }
    | { readonly kind: 'task'; readonly task_id: string }
    | { readonly kind: 'todo' }
    | { readonly kind: 'delivery'; readonly delivery: HomeDelivery; readonly artifact_id: string };
}

// Items

/** Names what was shown, for those who count it. */
export interface HomeCredential {
  readonly snapshot_id: string;
  readonly candidate_id: string;
  readonly candidate_version: string | number;
  readonly rank?: number;
}

export interface HomeRoutineOwner {
  readonly routine_id: string;
  readonly chat_id: number | null;
}

export interface HomeReadState {
  readonly read_state?: 'read' | 'unread';
  readonly read_at?: number | null;
}

interface ItemBase extends HomeReadState {
  readonly item_id: string;
  /** Another one means that the item shows something else. Whether it was read doesn't count. */
  readonly content_revision: string | number;
  readonly title: string;
  readonly display_at: number;
  readonly can_remove: boolean;
  readonly lifecycle_id: string;
  readonly analytics?: HomeCredential;
  readonly chat: HomeChatTarget | null;
  readonly detail: HomeDetailTarget | null;
  readonly commands?: readonly HomeCommand[];
}

export interface HomeDeliveryItem extends ItemBase {
  readonly kind: 'routine_delivery' | 'task_result';
  readonly delivery: HomeDelivery;
  /** Markdown. */
  readonly summary: string | null;
  readonly primary_artifact: HomeArtifact | null;
  readonly artifact_count: number;
  readonly unread_delivery_count: number;
  readonly owner_routine: HomeRoutineOwner | null;
  /** Set when the result opens inside its routine's chat. */
  readonly routine_chat_navigation?: unknown;
  readonly listening_navigation?: {
    readonly listening_chat_id?: number;
    readonly listening_id?: number;
    readonly timeline_seq?: number;
    readonly message_id?: number;
  };
}

export interface HomeInsightItem extends ItemBase {
  readonly kind: 'insight';
  readonly insight_id: string;
  readonly insight_type: string;
  readonly reading_seconds: number | null;
  readonly summary: string | null;
  readonly cover_url: string | null;
}

export type HomeMeetingPhase =
  'upcoming' | 'happening_now' | 'listening' | 'segment_ready' | 'recap_ready' | 'recap_processing' | 'recap_failed';

/** Something that can be done next. The action is a link of the application. */
export interface HomeNextStep {
  readonly label: string;
  readonly action?: string;
}

export interface HomePreviewGroup {
  /** "summary", "next_steps" or another one. */
  readonly kind: string;
  readonly heading?: string;
  readonly text?: string;
  readonly items?: readonly HomeNextStep[];
}

export interface HomeRoutineOutput {
  readonly routine_id: string;
  readonly title: string;
  readonly icon_url: string | null;
  readonly target: {
    readonly delivery: HomeDelivery;
    readonly anchor: HomeAnchor;
    readonly chat_id: number | null;
    readonly message_id: number | null;
  };
}

export interface HomeMeetingItem extends ItemBase {
  readonly kind: 'meeting' | 'listening';
  readonly phase: HomeMeetingPhase;
  readonly starts_at: number | null;
  readonly ends_at: number | null;
  readonly covered_from: number | null;
  readonly covered_to: number | null;
  readonly participant_labels: readonly string[];
  readonly participant_count: number;
  readonly calendar_source?: string;
  readonly recording: HomeRecording | null;
  readonly recap: HomeRecapReference | null;
  readonly preview: readonly HomePreviewGroup[];
  readonly prep_resource?: { readonly resource_id: string } | null;
  readonly routine_outputs: readonly HomeRoutineOutput[];
  readonly more_count: number;
  readonly more_target: HomeDetailTarget | null;
}

export interface HomeSuggestion {
  readonly item_id: string;
  readonly kind: string;
  readonly title: string;
  readonly reason: string | null;
  readonly analytics?: HomeCredential;
  readonly confirm_target?: {
    readonly presentation_snapshot_id?: string;
    readonly candidate_id: string;
    readonly candidate_version: string | number;
    readonly suggestion_id: string;
  };
}

export interface HomeRecommendationsItem extends ItemBase {
  readonly kind: 'recommendations';
  readonly children: readonly HomeSuggestion[];
}

export interface HomeLibraryItem extends ItemBase {
  readonly kind: 'routine_library';
  readonly children: readonly {
    readonly item_id: string;
    readonly target: HomeDetailTarget;
    readonly analytics?: HomeCredential;
  }[];
}

export type HomeFeedItem = HomeDeliveryItem | HomeInsightItem | HomeMeetingItem | HomeRecommendationsItem | HomeLibraryItem;

// Snapshots

export interface HomeReminder {
  readonly reminder_id: string;
  readonly title: string;
  readonly target: HomeDetailTarget;
  readonly owner_routine: HomeRoutineOwner | null;
  readonly analytics?: HomeCredential;
}

/** What waits for the user. In an empty one, all three are null. */
export interface HomePinned {
  readonly need_you: readonly HomeReminder[] | null;
  /** Puts aside all that is shown. */
  readonly dismiss_scope: string | null;
  readonly presentation_snapshot_id: string | null;
}

export interface HomeEntries {
  readonly new_recaps: number | null;
  readonly routine_updates: number | null;
  readonly routine_update_icons: readonly string[] | null;
}

export interface HomeFilterOption {
  readonly routine_id: string;
  readonly name: string;
  readonly icon_url: string | null;
}

export interface HomeFeedSnapshot {
  readonly snapshot_id: string;
  readonly filter: 'all' | 'routine';
  readonly routine_id?: string;
  /** The first page, or the one that the cursor stood for. */
  readonly items: readonly HomeFeedItem[];
  readonly next_cursor: string | null;
  readonly pinned: HomePinned;
  readonly entries: HomeEntries;
  readonly routine_filter_options: readonly HomeFilterOption[] | null;
  readonly generated_at: number;
  readonly feed_id: string;
  readonly policy_version: string;
  readonly policy_timezone: string;
  /** "partial" where some sources could not be read. */
  readonly completeness: string;
}

export type HomeFeedReadRequest =
  | ({
      readonly mode: 'snapshot';
      readonly reason: 'initial' | 'filter_change' | 'user_refresh';
      readonly presented_snapshot_id?: string;
    } & HomeFilter)
  | { readonly mode: 'snapshot'; readonly cursor: string }
  | ({ readonly mode: 'check'; readonly presented_snapshot_id: string } & HomeFilter);

/** Counts for an item that has this revision now, or had it when it entered the list. */
export type HomeItemPatch = { readonly item_id: string; readonly expected_content_revision: string | number } & (
  | { readonly kind: 'remove' }
  | { readonly kind: 'presentation'; readonly presentation_snapshot_id: string; readonly item: HomeFeedItem }
  | ({ readonly kind: 'read_state'; readonly unread_delivery_count?: number } & HomeReadState)
);

/** What has changed in a snapshot. A key that is absent changes nothing, one that is null empties. */
export interface HomeFeedPatch {
  readonly base_snapshot_id: string;
  readonly item_patches: readonly HomeItemPatch[];
  readonly pinned?: HomePinned | null;
  readonly entry_patch?: Partial<HomeEntries> | null;
  readonly routine_filter_options_patch?: readonly HomeFilterOption[] | null;
}

export interface HomeFeedCheck extends HomeFeedPatch {
  readonly replacement_snapshot?: HomeFeedSnapshot | null;
  readonly has_new_content: boolean | null;
}

// Actions

export type HomeFeedAction =
  | {
      readonly action: 'remove';
      readonly item_id: string;
      readonly expected_content_revision: string | number;
      readonly lifecycle_id: string;
    }
  | {
      readonly action: 'opened';
      readonly item_id: string;
      readonly expected_content_revision: string | number;
      readonly target: HomeDetailTarget;
      readonly anchor?: HomeAnchor;
    }
  | {
      readonly action: 'mark_routine_read';
      readonly routine_id: string;
      readonly trigger: 'routine_chat_opened' | 'mark_all';
      readonly delivery_id?: string;
    }
  | { readonly action: 'dismiss_need_you'; readonly dismiss_scope?: string; readonly reminder_id?: string };

export type HomeFeedActionRequest = HomeFeedAction & {
  readonly presented_snapshot_id: string;
  readonly target_snapshot_id?: string;
  /** Stays the same while the action is pending, and counts once. */
  readonly request_id: string;
};

export interface HomeFeedActionResult extends HomeFeedPatch {
  /** "stale_target" where the item shows something else by now. */
  readonly status: string;
}

export interface HomeConfirmRequest {
  readonly request_id: string;
  readonly presented_snapshot_id: string;
  readonly target_snapshot_id: string;
  readonly recommendation_item_id: string;
  readonly candidate_id: string;
  readonly candidate_version: string | number;
  readonly suggestion_id: string;
}

export interface HomeConfirmResult extends HomeFeedActionResult {
  readonly routine_id: string;
  readonly chat_id: number;
}

// What opens from home

export interface HomeDeliveryRequest {
  readonly delivery: HomeDelivery;
  readonly anchor?: HomeAnchor;
}

export interface HomeResolvedArtifact extends HomeArtifact {
  /** Markdown, where it has any. */
  readonly body?: string;
}

export interface HomeDeliveryAnswer {
  readonly title: string;
  readonly body?: string;
  readonly artifacts: readonly HomeArtifact[];
  /** The one that the anchor names. */
  readonly resolved_artifact: HomeResolvedArtifact | null;
  readonly listening_navigation?: HomeDeliveryItem['listening_navigation'];
  readonly chat_id?: number | null;
  readonly message_id?: number | null;
}

/** How far the outputs of a routine count as seen. */
export interface HomeViewedTarget {
  readonly registration_id: string;
  readonly run_id: string;
  readonly output_id: string;
}

export interface HomeRoutineArtifact {
  readonly delivery: Extract<HomeDelivery, { kind: 'routine_delivery' }>;
  readonly artifact: HomeArtifact;
  readonly viewed_target?: HomeViewedTarget;
}

export interface HomeRoutineArtifactsRequest {
  readonly routine_id: string;
  /** Absent for the first page. */
  readonly cursor?: string;
}

/** A page of all that a routine has made. */
export interface HomeRoutineArtifacts {
  readonly routine_id: string;
  readonly items: readonly HomeRoutineArtifact[];
  readonly next_cursor: string | null;
}

/** Something of a snapshot that the user has seen or pressed. In seconds. */
export interface HomeObservation {
  readonly feed_session_id: string;
  readonly snapshot_id: string;
  readonly candidate_id: string;
  readonly candidate_version: string | number;
  readonly impression_at?: number;
  readonly click_at?: number;
}

export interface HomeRecapAnswer {
  readonly recap: { readonly title: string; readonly body: string; readonly display_revision: string | number };
  readonly chat: { readonly chat_id: number } | null;
}
