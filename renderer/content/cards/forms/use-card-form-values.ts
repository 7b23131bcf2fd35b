import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { Disposers } from '../../../../common/concurrency/disposers.ts';
import { getZeluEventHub } from '../../../server/event-hub.ts';
import { AccountStore } from '../../../store.ts';
import type { CardFormValue, CardFormValues } from '../card-context.ts';
import type { CardFormField } from '../model/card-form.ts';
import { formDefaultsSignature, initialFormValues } from './form-values.ts';

/**
 * What the user fills in stays while they look at other pages, until it is sent. It stands above what came
 * with the form and above what the service has saved, however late that arrives.
 */

interface Draft {
  /** The form that it was written into. Another form of the same card begins anew. */
  readonly signature: string;
  readonly touched: CardFormValues;
  /** The service has it, and will answer it from now on. */
  readonly isSent: boolean;
}

const drafts = new AccountStore<ReadonlyMap<string, Draft>>(new Map());

const draftKey = (chatId: number | undefined, cardId: string) => `${chatId ?? ''}/${cardId}`;

function setDraft(key: string, draft: Draft | undefined): void {
  const next = new Map(drafts.getSnapshot());
  if (draft) next.set(key, draft);
  else next.delete(key);
  drafts.set(next);
}

/** To be called once the service has taken a card's form. */
export function markCardFormSent(chatId: number | undefined, cardId: string): void {
  const key = draftKey(chatId, cardId);
  const draft = drafts.getSnapshot().get(key);
  if (draft) setDraft(key, { ...draft, isSent: true });
}

export interface CardFormHydration {
  /** The card's id. */
  readonly key: string;
  /** The chat that holds the card. */
  readonly chatId?: number | undefined;
  /** Answers what the service has saved for the card. */
  readonly load?: ((cardId: string) => Promise<CardFormValues | undefined>) | undefined;
}

export function useCardFormValues(
  fields: readonly CardFormField[],
  { key: cardId, chatId, load }: CardFormHydration,
): [values: CardFormValues, setValue: (fieldId: string, value: CardFormValue) => void] {
  const signature = formDefaultsSignature(fields);
  const key = draftKey(chatId, cardId);
  const draft = useSyncExternalStore(drafts.subscribe, () => drafts.getSnapshot().get(key));
  const [saved, setSaved] = useState<{ readonly key: string; readonly signature: string; readonly values: CardFormValues }>();

  useEffect(() => {
    if (!load || signature === '[]') return;
    let newest = 0;
    const read = () => {
      const own = ++newest;
      const sent = drafts.getSnapshot().get(key);
      load(cardId).then(
        (values) => {
          if (own !== newest || !values) return;
          setSaved({ key, signature, values });
          // The saved answers now hold what was sent from here.
          if (sent?.isSent && drafts.getSnapshot().get(key) === sent) setDraft(key, undefined);
        },
        // When the answers can't be read, the form stays as it is.
        () => {},
      );
    };
    read();
    // The user may answer in another window.
    const hub = getZeluEventHub();
    const following = new Disposers();
    following.add(hub.onReconnected(read));
    following.add(
      hub.onCard(({ kind }) => {
        if (kind?.$case === 'formSubmitted' && kind.formSubmitted.cardId === cardId) read();
      }),
    );
    return () => {
      newest++;
      following.dispose();
    };
  }, [load, cardId, key, signature]);

  const setValue = useCallback(
    (fieldId: string, value: CardFormValue) => {
      const old = drafts.getSnapshot().get(key);
      const touched = old?.signature === signature ? old.touched : {};
      setDraft(key, { signature, touched: { ...touched, [fieldId]: value }, isSent: false });
    },
    [key, signature],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: fields of one signature take the same values
  const values = useMemo(() => {
    const editable = new Set(fields.filter(({ mode }) => mode !== 'confirm').map(({ id }) => id));
    const isOfForm = saved?.key === key && saved.signature === signature;
    const known = Object.entries(isOfForm ? saved.values : {}).filter(([id]) => editable.has(id));
    return { ...initialFormValues(fields), ...Object.fromEntries(known), ...(draft?.signature === signature && draft.touched) };
  }, [signature, key, saved, draft]);
  return [values, setValue];
}
