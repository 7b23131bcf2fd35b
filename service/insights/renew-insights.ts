import { setImmediate as nextTurn } from 'node:timers/promises';
import { Paced } from '../../common/concurrency/paced.ts';
import { SerialQueues } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { ServiceContext } from '../context.ts';
import { dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { now } from '../store.ts';
import { InsightFinder } from './find-insights.ts';
import { CURRENT_SECONDS, type Insight, type InsightType, isCurrent, type NewInsight } from './insights.ts';
import { Matters } from './matters.ts';

const logger = createLogger('service');

/** More would be too many to think about. */
const MOST_A_DAY = 2;
const PAUSE_MS = 1000;
/** An insight that tells more about a subject takes the place of one that tells less. */
const RANKS: Readonly<Record<InsightType, number>> = { signals: 0, next_direction: 1, deep_think: 2 };

/** Looks for insights after each new recap, and puts aside those that are settled. */
export class InsightRenewer {
  readonly #context: ServiceContext;
  readonly #matters: Matters;
  readonly #looks = new Map<number, Paced>();
  readonly #queues = new SerialQueues<number>();

  constructor(context: ServiceContext) {
    this.#context = context;
    this.#matters = new Matters(context);
    context.recaps.onChange(({ account, id, status }) => id === '' && status === 'ready' && this.#request(account));
    context.broker.onEvent(({ account, module, case: $case }) => module === 'todo' && $case === 'completed' && this.#request(account));
    context.identity.accounts.forgetAlso((account) => {
      this.#looks.get(account)?.cancel();
      this.#looks.delete(account);
    });
  }

  /** Resolves when all is found that there is, at most so many new ones for the day. */
  look(account: number, mostADay = MOST_A_DAY): Promise<void> {
    return this.#queues.run(account, async () => {
      const { insights, routines } = this.#context;
      this.#matters.forgetUntil(account, now() - CURRENT_SECONDS);
      while (await this.#matters.readNext(account, now() - CURRENT_SECONDS)) await nextTurn();
      const timeZone = routines.timeZoneOf(account);
      const moment = { now: now(), timeZone };
      const finder = new InsightFinder(account, moment, this.#context, this.#matters);
      for (const insight of insights.list(account, 'active')) {
        if (finder.isSettled(insight, insights.basesOf(insight))) insights.archive(insight);
        await nextTurn();
      }
      const midnight = fromWall(dayOf(toWall(moment.now, timeZone)), timeZone);
      for await (const found of finder.find()) {
        const known = insights.about(account, found.subject);
        if (known === 'unwanted' || (known && !isNews(found, known))) continue;
        if (known || insights.countSince(account, midnight) < mostADay) insights.write(account, found, known);
      }
    });
  }

  #request(account: number): void {
    const look = () => {
      if (!this.#context.store.open) return;
      // What a service that ends leaves out is found after the next recap.
      this.look(account).catch((failure) => this.#context.store.open && logger.warn('Insights could not be looked for:', failure));
    };
    const paced = this.#looks.get(account) ?? new Paced(look, PAUSE_MS);
    this.#looks.set(account, paced);
    paced.request();
  }
}

function isNews({ type, news_at }: NewInsight, known: Insight): boolean {
  const rank = RANKS[type] - RANKS[known.type];
  return isCurrent(known) ? rank > 0 || (rank === 0 && news_at > known.news_at) : news_at > known.news_at;
}
