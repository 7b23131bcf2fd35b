import { array, object } from 'valibot';
import type { Message } from '../../common/messages.ts';
import type { DictionaryEntry, DictionaryList } from '../../common/server/api/dictionary.ts';
import * as Messages from '../../common/services/dictionary.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure } from '../http.ts';
import { file, integer, optionalInteger, optionalText, requiredText } from '../input.ts';
import { correctStoredText } from './corrections.ts';

const toMessage = ({ created_at, updated_at, ...entry }: DictionaryEntry) =>
  Messages.DictionaryEntry.create({ ...entry, createdAt: created_at, updatedAt: updated_at });

const toQuota = ({ used_entries, max_entries, used_chars, max_chars }: DictionaryList['quota']) => ({
  usedEntries: used_entries,
  maxEntries: max_entries,
  usedChars: used_chars,
  maxChars: max_chars,
});

/** A native answer names a refusal in its own fields. */
function answer<T extends { error: number; message: string }>(type: Message<T>, run: () => Partial<T>): T {
  try {
    return type.create(run());
  } catch (failure) {
    if (failure instanceof ApiFailure) return type.create({ error: failure.code, message: failure.message } as Partial<T>);
    throw failure;
  }
}

/** A file of the greatest size, with what a form puts around it. */
const MAX_IMPORT_BYTES = 1024 * 1024 + 4096;

export function dictionary(context: ServiceContext): void {
  const { dictionary, api, native, control, accountOf } = context;
  api
    .on('POST /dictionary/list', object({ query: optionalText, source: optionalInteger }), ({ account, body }) =>
      dictionary.list(account, body),
    )
    .on('POST /dictionary/save', object({ id: optionalInteger, term: requiredText }), ({ account, body }) => ({
      item: dictionary.save(account, body),
    }))
    .on('POST /dictionary/delete', object({ ids: array(integer) }), ({ account, body }) => dictionary.delete(account, body.ids))
    .on(
      'POST /dictionary/import',
      object({ file }),
      async ({ account, body }) => dictionary.import(account, new Uint8Array(await body.file.arrayBuffer())),
      MAX_IMPORT_BYTES,
    );

  native.add(Messages.Dictionary, {
    listEntries: (request, { accessToken }) =>
      answer(Messages.ListEntriesResponse, () => {
        const { items, counts, quota } = dictionary.list(accountOf(accessToken), request);
        return { items: items.map(toMessage), counts, quota: toQuota(quota) };
      }),
    saveEntry: (request, { accessToken }) =>
      answer(Messages.SaveEntryResponse, () => ({ item: toMessage(dictionary.save(accountOf(accessToken), request)) })),
    deleteEntries: ({ ids }, { accessToken }) =>
      answer(Messages.DeleteEntriesResponse, () => dictionary.delete(accountOf(accessToken), ids)),
    importEntries: ({ csv }, { accessToken }) =>
      answer(Messages.ImportEntriesResponse, () => {
        const { empty_rows, ...counts } = dictionary.import(accountOf(accessToken), csv);
        return { ...counts, emptyRows: empty_rows };
      }),
    correctText: (request, { accessToken }) => {
      const account = accountOf(accessToken);
      if (!control.take('refuseCorrection')) return correctStoredText(account, request, context);
      return Messages.CorrectTextResponse.create({
        requestId: request.requestId,
        error: Messages.CorrectTextError.CORRECT_TEXT_ERROR_REJECTED,
        message: 'refused by the control interface',
      });
    },
  });
}
