import type { HomeFeedSnapshot } from '../../common/home-feed.ts';
import type { HomeCalendarCard } from './calendar/present-day.ts';

/** What the home page is drawn from, and what users do on it. */

// What is known

/** The feed as the page holds it. */
export interface HomeFeedValue {
  /** The list that is shown, with all pages that were read on. */
  readonly snapshot: HomeFeedSnapshot | null;
  /** The snapshots in which items got another look since. */
  readonly presentations: ReadonlyMap<string, string>;
  /** The revision that each item had when it entered the list. */
  readonly baselines?: ReadonlyMap<string, string | number>;
  readonly loading: boolean;
  readonly paging: boolean;
  readonly hasNewContent: boolean;
  /** The server has no feed for this account. */
  readonly disabled: boolean;
  readonly error: unknown;
  /** Grows whenever another list has taken the place of the one that was shown. */
  readonly scrollResetId: number;
  readonly confirmingSuggestions?: ReadonlySet<string>;
}

export interface HomeRoutine {
  readonly routine_id: string;
  readonly name: string;
  /** The name of the glyph that stands for it without a picture. */
  readonly icon?: string;
  readonly icon_url?: string | null | undefined;
}

export interface HomeRoutineMetadata {
  readonly routines: ReadonlyMap<string, HomeRoutine>;
  /** Addresses of pictures, by artifact. */
  readonly images: ReadonlyMap<string, string>;
}

// What is shown

export type HomeAvatar =
  | { readonly kind: 'calendar'; readonly weekday: string; readonly day: string }
  | { readonly kind: 'symbol'; readonly symbol: 'brand' | 'listeningRecap' | 'insight' | 'task' }
  | { readonly kind: 'routine'; readonly unreadCount: null; readonly icon?: string; readonly imageUrl?: string };

export interface HomeStatusTag {
  readonly title: string;
  readonly tone: 'live' | 'upcoming';
  readonly isInteractive: boolean;
}

export interface HomeCardHeader {
  readonly caption: string;
  readonly title: string;
  readonly tag: HomeStatusTag | null;
  readonly meta: string | null;
  readonly body: string | null;
  readonly source: null;
  readonly cover: { readonly imageUrl: string | null } | null;
}

export interface HomePreviewSection {
  readonly subtitle: string | null;
  readonly lines: readonly string[];
  readonly actions: readonly { readonly id: string; readonly title: string; readonly isEnabled: boolean }[];
  readonly plain?: boolean;
}

interface ArtifactContent {
  readonly id: string;
  readonly moreTitle: string | null;
}

export type HomeRichContent = ArtifactContent &
  (
    | { readonly kind: 'email'; readonly label: string; readonly recipient: string; readonly subject: string; readonly snippet: string }
    | { readonly kind: 'checklist'; readonly items: readonly string[] }
    | {
        readonly kind: 'task';
        readonly status: string;
        readonly statusTone: string;
        readonly time: string | null;
        readonly title: string;
      }
    | {
        readonly kind: 'plot';
        readonly chartType: 'bar' | 'trend' | 'line';
        readonly series: readonly number[];
        readonly labels: readonly string[];
        readonly title: string | null;
        readonly caption: string | null;
      }
  );

export type HomeFeedContent =
  | { readonly kind: 'preview'; readonly sections: readonly HomePreviewSection[]; readonly linkTitle: string }
  | (ArtifactContent & {
      readonly kind: 'file';
      readonly name: string;
      readonly metadata: readonly string[];
      readonly typeLabel: string;
    })
  | (ArtifactContent & { readonly kind: 'image'; readonly title: string; readonly imageUrl: string | null })
  | HomeRichContent
  | { readonly kind: 'generating'; readonly title: string }
  | { readonly kind: 'failure'; readonly message: string };

export interface HomeCardAttachment {
  readonly routines: readonly {
    readonly id: string;
    readonly title: string;
    readonly name?: string;
    readonly icon?: string;
    readonly imageUrl?: string;
  }[];
  readonly moreTitle: string | null;
}

export interface HomeFeedCard {
  readonly id: string;
  readonly kind: 'routineOutput' | 'taskResult' | 'insight' | 'meeting' | 'listeningRecap';
  /** Absent counts as true. */
  readonly opens?: boolean;
  readonly avatar: HomeAvatar;
  readonly header: HomeCardHeader;
  readonly content: HomeFeedContent | null;
  readonly attachment: HomeCardAttachment | null;
  readonly isRemovable: boolean;
  readonly canMarkAllRead: boolean;
  readonly actions: {
    readonly buttons: readonly { readonly kind: 'prepWithZelu' | 'retry'; readonly title: string }[];
    readonly chatLabel: string | null;
    readonly shareLabel: string | null;
  };
}

export interface HomeFeedSuggestion {
  readonly id: string;
  readonly kind: 'routine' | 'skill' | 'task';
  readonly title: string;
  readonly reason: string;
  readonly caption: string | null;
  readonly captionSourceTitle?: string;
  readonly imageUrl?: string;
  readonly actionTitle: string;
  readonly isWorking: boolean;
}

export interface HomeSuggestionBlock {
  readonly id: string;
  readonly title: string;
  readonly suggestions: readonly HomeFeedSuggestion[];
}

export interface HomeGuideBanner {
  readonly id: string;
  readonly caption: string;
  readonly title: string;
  readonly platform?: string;
  readonly message: string;
  readonly actionTitle: string;
  readonly dismissLabel: string;
}

export type HomeFeedRow = { readonly key: string } & (
  | { readonly kind: 'item'; readonly item: HomeFeedCard }
  | { readonly kind: 'suggestions'; readonly block: HomeSuggestionBlock }
  | { readonly kind: 'banner'; readonly banner: HomeGuideBanner }
);

export type HomeFeedStatus =
  | { readonly kind: 'loading' }
  | { readonly kind: 'empty'; readonly title: string; readonly message: string }
  | { readonly kind: 'failed'; readonly title: string; readonly retryTitle: string };

export interface HomeFeedFilter {
  readonly selectedId: string;
  /** "All" comes first. */
  readonly options: readonly { readonly id: string; readonly title: string; readonly icon?: string; readonly imageUrl?: string }[];
  readonly routinesTitle: string;
}

export interface HomePinnedBar {
  readonly id: string;
  readonly title: string;
  readonly actionTitle: string;
  readonly dismissLabel: string;
  readonly items: readonly { readonly id: string; readonly title: string }[];
}

export interface HomeListeningControlState {
  readonly phase: 'idle' | 'starting' | 'listening' | 'stopping' | 'remote' | 'switching';
  readonly title: string;
  /** Empty where there is none. */
  readonly detail: string;
  readonly actionTitle: string;
  readonly capturePending?: boolean;
  readonly remoteDevice?: 'laptop' | 'phone' | 'watch';
  readonly link?: 'lost' | 'unstable';
  readonly reminder?: boolean;
  readonly muted: boolean;
  readonly microphoneAvailable: boolean;
  readonly muteLabel: string;
  readonly stopLabel: string;
  readonly switchLabel?: string;
}

export interface HomeFeedRail {
  readonly calendar?: HomeCalendarCard | undefined;
  readonly startListeningTitle: string;
  readonly calendarTitle: string;
  readonly calendarDetail: string | null;
  readonly hasUnreadRecaps: boolean;
  readonly listening?: HomeListeningControlState;
}

export interface HomeItemMenu {
  readonly label: string;
  readonly remove: string;
  readonly markAllRead: string;
}

export interface HomeFeedPageState {
  /** Changes exactly when other items are shown, or in another order. */
  readonly visibilityRevision: string;
  readonly greeting: string;
  readonly scrollResetId: number;
  readonly filter: HomeFeedFilter;
  /** Takes the place of the list. */
  readonly status: HomeFeedStatus | null;
  readonly pinned: HomePinnedBar | null;
  readonly newContentTitle: string | null;
  readonly newContentLoading: boolean;
  readonly endTitle: string | null;
  readonly rows: readonly HomeFeedRow[];
  readonly rail: HomeFeedRail;
  readonly menu: HomeItemMenu;
}

/** How the list goes on. Absent where it has ended. */
export interface HomePagination {
  readonly loading: boolean;
  readonly failed: boolean;
  readonly title: string;
  readonly retryTitle: string;
  readonly onNext: () => void;
}

// What users do

/** Where in the window a control was pressed. */
export interface HomeActionAnchor {
  readonly left: number;
  readonly top: number;
}

/** What is done with the list and the listening control. */
export type HomeListAction =
  | { readonly type: 'selectFilter'; readonly filterId: string }
  | { readonly type: 'tapNewContent' | 'retryLoading' | 'openCalendar' }
  | { readonly type: 'dismissPinned' | 'tapPinned'; readonly pinnedId: string }
  | { readonly type: 'openReminder'; readonly reminderId: string }
  | { readonly type: 'openGuide' | 'dismissBanner'; readonly bannerId: string }
  | { readonly type: 'adoptSuggestion'; readonly suggestionId: string }
  | {
      readonly type:
        | ('openAvatar' | 'openItem' | 'tapStatusTag' | 'viewDocument' | 'viewAllArtifacts')
        | ('retry' | 'share' | 'remove' | 'markAllRead' | 'openMoreRoutineReferences');
      readonly itemId: string;
    }
  | { readonly type: 'openArtifact'; readonly itemId: string; readonly artifactId: string }
  | { readonly type: 'performPreviewAction'; readonly itemId: string; readonly actionId: string }
  | { readonly type: 'openRoutineReference'; readonly itemId: string; readonly routineId: string }
  | { readonly type: 'chat'; readonly itemId: string; readonly anchor?: HomeActionAnchor }
  | { readonly type: 'startListening'; readonly itemId: null }
  | { readonly type: 'openListening' | 'takeOverListening' | 'toggleListeningMicrophone' | 'stopListening' };

export type HomeCalendarAction =
  | { readonly type: 'calendarDay'; readonly direction: -1 | 1 }
  | { readonly type: 'calendarToday' | 'retryCalendar' | 'connectCalendar' }
  /** Names a block of the day, or one of its documents. */
  | { readonly type: 'openCalendarEvent'; readonly eventId: string }
  | { readonly type: 'prepWithZelu'; readonly itemId: string };

export type HomePageAction = HomeListAction | HomeCalendarAction;

export type OnHomeAction = (action: HomePageAction) => void;
