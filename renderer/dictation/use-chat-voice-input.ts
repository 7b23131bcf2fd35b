import { useEffect, useMemo, useState } from 'react';
import type { ComposerVoice } from '../chat/composer/composer-controls.ts';
import { useStore } from '../store.ts';
import { useLatest } from '../use-latest.ts';
import { type DictatedDraft, DraftDictation } from './draft-dictation.ts';

/** Lets a composer take its text by voice. The words stream into the draft behind what is there. */
export function useChatVoiceInput({ draft, onDraftChange }: DictatedDraft): ComposerVoice {
  const latest = useLatest({ draft, onDraftChange });
  const [dictation] = useState(() => new DraftDictation(() => latest.current));
  const progress = useStore(dictation);
  useEffect(() => dictation.leave, [dictation]);
  useEffect(() => dictation.follow(draft), [dictation, draft]);
  return useMemo(
    () => ({ ...progress, onStart: dictation.start, onConfirm: dictation.confirm, onCancel: dictation.cancel }),
    [progress, dictation],
  );
}
