import type { HomeFeedItem, HomeReadState } from '../../common/home-feed.ts';
import type { ServiceContext } from '../context.ts';
import type { Position } from '../store.ts';

/** The home page shows what is stored elsewhere. Each kind of it comes from a source, which keeps nothing of its own. */

export type HomeSources = Pick<
  ServiceContext,
  | 'calendar'
  | 'chats'
  | 'files'
  | 'identity'
  | 'insights'
  | 'listenings'
  | 'onboardings'
  | 'preparations'
  | 'recaps'
  | 'routines'
  | 'tasks'
  | 'timelines'
  | 'todos'
>;

/** Whose feed it is, and the routine that it is about where it isn't about everything. */
export interface HomeScope {
  readonly account: number;
  readonly routine?: string | undefined;
  /** That of the device which shows it; else the one that the user's devices have named last. */
  readonly zone?: string | undefined;
}

/** What says whether the user has seen it. It can change while the item stays the same. */
export type ReadMarks = HomeReadState & { readonly unread_delivery_count?: number };

/** What the feed adds to every item. */
type Added = 'item_id' | 'content_revision' | 'display_at' | 'can_remove' | 'lifecycle_id' | 'analytics';
type ShownOf<Item> = Item extends HomeFeedItem ? Omit<Item, Added | keyof ReadMarks> : never;
/** What an item shows. */
export type Shown = ShownOf<HomeFeedItem>;

export interface HomeEntry extends Position {
  /** Where the number doesn't name the item: what stands there can change its source. */
  readonly item_id?: string;
  /** What is put aside with the item, where that isn't all that will ever stand there. */
  readonly lifecycle_id?: string;
  /** Reads what the item shows now; nothing where that has gone. */
  readonly show: () => { readonly shown: Shown; readonly marks: ReadMarks } | undefined;
  /** Notes that the user has seen it. */
  readonly markRead?: () => void;
}

export interface HomeSource {
  /** The ids of its items begin with this. */
  readonly name: string;
  /** What comes after a position, the newest first. */
  readonly list: (scope: HomeScope, after: Position, limit: number, sources: HomeSources) => readonly HomeEntry[];
  readonly find: (account: number, id: string, sources: HomeSources) => HomeEntry | undefined;
}
