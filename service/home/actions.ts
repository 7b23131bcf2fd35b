import * as v from 'valibot';
import type { HomeFeedActionResult } from '../../common/home-feed.ts';
import type { ServiceContext } from '../context.ts';
import { optionalText, requiredText, text } from '../input.ts';
import type { HomeDismissals } from './dismissals.ts';
import type { HomeFeed } from './home-feed.ts';
import { findItem } from './items.ts';
import type { HomeSources } from './source.ts';

type Sources = HomeSources & Pick<ServiceContext, 'broker'>;

/** What users do on the home page. */

const Revision = v.union([v.string(), v.number()]);
const Sent = { presented_snapshot_id: text, request_id: requiredText };

export const ActionRequest = v.variant('action', [
  v.object({ ...Sent, action: v.literal('remove'), item_id: text, expected_content_revision: Revision }),
  v.object({ ...Sent, action: v.literal('opened'), item_id: text, expected_content_revision: Revision }),
  v.object({ ...Sent, action: v.literal('mark_routine_read'), routine_id: text }),
  v.object({ ...Sent, action: v.literal('dismiss_need_you'), dismiss_scope: optionalText, reminder_id: optionalText }),
]);
type Request = v.InferOutput<typeof ActionRequest>;

const DONE = 'applied';
/** The page shows something that isn't so any more. */
const STALE = 'stale_target';

export class HomeActions {
  readonly #sources: Sources;
  readonly #feed: HomeFeed;
  readonly #dismissals: HomeDismissals;

  constructor(sources: Sources, feed: HomeFeed, dismissals: HomeDismissals) {
    this.#sources = sources;
    this.#feed = feed;
    this.#dismissals = dismissals;
  }

  /** Carries a request out, once however often it comes, and answers what has changed by it. */
  async act(account: number, request: Request): Promise<HomeFeedActionResult> {
    const { request_id, presented_snapshot_id } = request;
    const status =
      this.#dismissals.statusOf(account, request_id) ??
      this.#sources.broker.commit(() => {
        const status = this.#carryOut(account, request);
        this.#dismissals.remember(account, request_id, status);
        return status;
      });
    return { status, ...(await this.#feed.patch(account, presented_snapshot_id)) };
  }

  #carryOut(account: number, request: Request): string {
    const { routines } = this.#sources;
    switch (request.action) {
      case 'mark_routine_read':
        if (!routines.find(account, request.routine_id)) return STALE;
        routines.markRead(account, request.routine_id);
        return DONE;
      case 'dismiss_need_you': {
        const meant = request.dismiss_scope?.split(' ') ?? [request.reminder_id];
        const shown = this.#feed.reminders(account).map(({ reminder_id }) => reminder_id);
        const dismissed = shown.filter((id) => meant.includes(id));
        return dismissed.length > 0 ? this.#dismiss(account, dismissed) : STALE;
      }
      default: {
        const { item, markRead } = findItem(account, request.item_id, this.#sources) ?? {};
        if (item?.content_revision !== request.expected_content_revision) return STALE;
        if (request.action === 'remove') return this.#dismiss(account, [item.lifecycle_id]);
        markRead?.();
        return DONE;
      }
    }
  }

  #dismiss(account: number, items: readonly string[]): string {
    for (const item of items) this.#dismissals.add(account, item);
    tellPages(account, this.#sources);
    return DONE;
  }
}

/** Has pages look at the feed again. They hear of tasks, routines, listenings and insights: this tells of no new insight. */
export const tellPages = (account: number, { broker }: Pick<ServiceContext, 'broker'>): void =>
  broker.emit(account, 'insight', 'generated', '', { count: 0 });
