import * as v from 'valibot';
import { lookUp } from '../../common/loose-values.ts';
import type { ServiceContext } from '../context.ts';
import { NO_FILE, shareFile, viewFile } from '../files/share.ts';
import { ApiFailure, NOT_FOUND, NOT_IMPLEMENTED } from '../http.ts';
import { integer, optionalText, text } from '../input.ts';
import { NO_RECAP, shareRecap } from '../recaps/share.ts';
import { shareRoutine } from '../routines/share.ts';

const ShareRequest = v.object({
  type: text,
  chat_id: v.optional(integer),
  recap_id: optionalText,
  resource_id: optionalText,
  snapshot_id: optionalText,
});

const FILE_LINKS = { resource: shareFile, resource_view: viewFile };

/** How pages get links. */
export function sharing(context: ServiceContext): void {
  const { store, api } = context;
  api
    .on('POST /share/create', ShareRequest, ({ account, body }) => {
      const { type, chat_id: chat = 0, recap_id: id, resource_id: file = '' } = body;
      if (type === 'routine') return shareRoutine(context, account, body.snapshot_id ?? '');
      const linkFile = lookUp(FILE_LINKS, type);
      if (!linkFile && type !== 'listening_recap') throw new ApiFailure(NOT_IMPLEMENTED, 'only recaps, files and routines can be shared');
      const link = linkFile ? linkFile(context, account, file) : shareRecap(context, account, { chat, id });
      if (!link) throw new ApiFailure(NOT_FOUND, linkFile ? NO_FILE : NO_RECAP);
      return { path: link.path };
    })
    .onPrivate('POST /control/expire-links', () =>
      store.exec(
        'UPDATE recap_link SET expires_at = 0; UPDATE resource_link SET expires_at = 0; UPDATE routine_copy_link SET expires_at = 0',
      ),
    );
}
