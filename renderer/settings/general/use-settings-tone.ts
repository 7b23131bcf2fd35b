import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useStore } from '../../store.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { useUnsavedEdits } from '../../workspace/unsaved-edits.ts';
import { ToneEditor } from './tone-editor.ts';

const NOTICE = 'settings-tone';

const ERROR_KEYS = {
  load: 'settings.tone.load_failure',
  save: 'transient.failure.save_tone',
  length: 'settings.tone.lengthError',
} as const;

export interface ToneControls {
  readonly draft: string;
  readonly dirty: boolean;
  readonly loading: boolean;
  readonly saving: boolean;
  readonly error?: string;
  readonly loadFailed: boolean;
  onChange(text: string): void;
  onDiscard(): void;
  onRetry(): void;
  onSave(): void;
}

/** The settings stay open until the tone is saved, or can't be. */
const REQUEST = { timeoutMs: 10_000 };

/** One editor for each account and server. */
const editorOf = (scope: string) => ({
  scope,
  editor: new ToneEditor(
    () => zeluServerSdk.settings.tone(REQUEST),
    (text) => zeluServerSdk.settings.updateTone({ tone_instruction: text }, REQUEST),
  ),
});

/** The tone while the settings are open, and `flush`, which saves it before they are left. */
export function useSettingsTone(open: boolean): { readonly controls?: ToneControls; flush(): Promise<boolean> } {
  const { t } = useTranslation();
  const { enabled, agentBaseUrl, userinfo } = useServerRoute();
  const scope = enabled ? `${agentBaseUrl}:${userinfo?.id}` : '';
  const [{ scope: editedScope, editor }, setCurrent] = useState(() => editorOf(scope));
  if (editedScope !== scope) setCurrent(editorOf(scope));
  const latestEditor = useLatest(editor);
  const { draft, loading, saving, error } = useStore(editor);
  useUnsavedEdits(editor.dirty);
  /** Answers whether the settings may close, or show another section. */
  const flush = async () => {
    if (!scope) return true;
    const isSaved = await editor.save();
    if (editor !== latestEditor.current) return false;
    if (!isSaved) notify.error(t(ERROR_KEYS[editor.getSnapshot().error ?? 'save']), { id: NOTICE });
    return isSaved;
  };

  const saveLate = useEffectEvent(() => void flush());
  useEffect(() => {
    if (!scope) return;
    if (open) void editor.load();
    // A link that leads to a page has closed the settings without asking.
    else saveLate();
  }, [open, scope, editor]);

  if (!scope) return { flush };
  return {
    flush,
    controls: {
      draft,
      dirty: editor.dirty,
      loading,
      saving,
      error: error && t(ERROR_KEYS[error]),
      loadFailed: error === 'load',
      onChange: editor.change,
      onDiscard() {
        editor.discard();
        notify.dismiss(NOTICE);
      },
      onRetry: () => void editor.load(),
      onSave: () => void flush(),
    },
  };
}
