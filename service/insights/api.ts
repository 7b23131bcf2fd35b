import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { integer, requiredText } from '../input.ts';
import { writeIfRoom } from '../store.ts';
import { toCard, toDetail } from './answers.ts';
import { InsightRenewer } from './renew-insights.ts';
import { NO_INSIGHT } from './share.ts';

const ListRequest = v.object({ status: v.optional(v.picklist(['active', 'archived'], '"%s" is no list of insights'), 'active') });
const DetailRequest = v.object({ insight_id: requiredText });
const LookRequest = v.object({ account: integer, mostADay: v.optional(integer) });

/** What Zelu noticed across meetings. */
export function insights(context: ServiceContext): void {
  const { agent, api, insights } = context;
  const looker = new InsightRenewer(context);
  agent
    .on('POST /agent/insight-list', ListRequest, ({ account, body }) => ({
      items: insights.list(account, body.status).map((insight) => toCard(insight, context)),
    }))
    .on('POST /agent/insight-detail', DetailRequest, ({ account, body }) => {
      const insight = insights.find(account, body.insight_id);
      if (!insight) throw new ApiFailure(NOT_FOUND, NO_INSIGHT);
      writeIfRoom(() => insights.markRead(insight));
      return toDetail(insight, context);
    });
  api.onPrivate('POST /control/look-for-insights', LookRequest, ({ body }) => looker.look(body.account, body.mostADay));
}
