import * as v from 'valibot';
import { lookUp } from '../../common/loose-values.ts';
import type { ServiceContext } from '../context.ts';
import { NO_FILE, shareFile, viewFile } from '../files/share.ts';
import { ApiFailure, NOT_FOUND, NOT_IMPLEMENTED } from '../http.ts';
import { integer, optionalText, text } from '../input.ts';
import { NO_INSIGHT, shareInsight } from '../insights/share.ts';
import { NO_RECAP, shareRecap } from '../recaps/share.ts';
import { shareRoutine } from '../routines/share.ts';
import type { ShareLink } from './links.ts';

const ShareRequest = v.object({
  type: text,
  chat_id: v.optional(integer),
  recap_id: optionalText,
  resource_id: optionalText,
  snapshot_id: optionalText,
  insight_id: optionalText,
});

type Thing = v.InferOutput<typeof ShareRequest>;
type MakeLink = (context: ServiceContext, account: number, thing: Thing) => ShareLink | undefined;

/** How each kind of thing is shared, and what is said where it isn't there. */
const LINKS: Readonly<Record<string, readonly [make: MakeLink, refusal: string]>> = {
  resource: [(context, account, { resource_id: id = '' }) => shareFile(context, account, id), NO_FILE],
  resource_view: [(context, account, { resource_id: id = '' }) => viewFile(context, account, id), NO_FILE],
  listening_recap: [(context, account, { chat_id: chat = 0, recap_id: id }) => shareRecap(context, account, { chat, id }), NO_RECAP],
  insight: [(context, account, { insight_id: id = '' }) => shareInsight(context, account, id), NO_INSIGHT],
};

/** How pages get links. */
export function sharing(context: ServiceContext): void {
  const { store, api } = context;
  api
    .on('POST /share/create', ShareRequest, ({ account, body }) => {
      if (body.type === 'routine') return shareRoutine(context, account, body.snapshot_id ?? '');
      const [make, refusal = ''] = lookUp(LINKS, body.type) ?? [];
      if (!make) throw new ApiFailure(NOT_IMPLEMENTED, 'only recaps, files, routines and insights can be shared');
      const link = make(context, account, body);
      if (!link) throw new ApiFailure(NOT_FOUND, refusal);
      return { path: link.path };
    })
    .onPrivate('POST /control/expire-links', () =>
      store.exec(
        'UPDATE recap_link SET expires_at = 0; UPDATE resource_link SET expires_at = 0; UPDATE routine_copy_link SET expires_at = 0; UPDATE insight_link SET expires_at = 0',
      ),
    );
}
