import { useEffect, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { MemoryImportPasteAnswer, MemoryImportPasteConfig } from '../../../common/memory-import.ts';
import { notify } from '../../ui/notices/notify.ts';
import { copyPrompt } from './copy-prompt.ts';
import type { MemoryImportBridge } from './import-bridge.ts';
import type { PasteStep } from './import-step.ts';

export interface PasteImportOptions {
  bridge: MemoryImportBridge;
  /** The open dialog shows this form. */
  active: boolean;
  /** Another number for each opening of the dialog. */
  flow: number;
  onSubmitted: () => void;
}

interface Form {
  readonly flow: number;
  readonly content: string;
  /** What was wrong with the content when it was last sent. */
  readonly rejected?: string;
  /** Sent again unchanged, the same reply keeps it, so that it counts once. */
  readonly batchId?: string;
}

/** The form for the reply of another AI. It is new at each opening of the dialog, and stays while the user looks at its list. */
export function usePasteImport({ bridge, active, flow, onSubmitted }: PasteImportOptions): PasteStep | undefined {
  const [config, setConfig] = useState<MemoryImportPasteConfig>();
  const [failed, setFailed] = useState(false);
  const [busy, setBusy] = useState(false);
  const [attempt, setAttempt] = useState(0);
  const [stored, setForm] = useState<Form>({ flow, content: '' });
  const form = stored.flow === flow ? stored : { flow, content: '' };
  const visit = useRef<object>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew
  useEffect(() => {
    if (!active) return;
    const own = {};
    visit.current = own;
    setFailed(false);
    bridge.getPasteConfig().then(
      (answer) => visit.current === own && setConfig(answer),
      () => visit.current === own && setFailed(true),
    );
    return () => {
      visit.current = undefined;
    };
  }, [bridge, active, attempt]);

  if (!active) return undefined;

  const { content } = form;
  const isTooLong = config !== undefined && [...content.trim()].length > config.maxChars;
  const error = isTooLong ? tooLong(config.maxChars) : form.rejected;

  async function submit() {
    if (!config || busy || error !== undefined || !content.trim()) return;
    const batchId = form.batchId ?? crypto.randomUUID();
    const own = visit.current;
    const isLeft = () => visit.current !== own;
    setForm({ ...form, batchId });
    setBusy(true);
    try {
      const answer = await bridge.submitPaste(batchId, content);
      if (isLeft()) return;
      if (answer.accepted) {
        setForm({ flow, content: '' });
        onSubmitted();
      } else setForm({ ...form, batchId, rejected: rejectionMessage(answer, config.maxChars) });
    } catch {
      if (!isLeft()) notify.warning(i18n.t('memory.import.submitFailed'));
    } finally {
      setBusy(false);
    }
  }

  return {
    kind: 'paste',
    prompt: config?.prompt,
    promptError: failed,
    content,
    error,
    busy,
    onContentChange: (text) => setForm({ flow, content: text }),
    onCopy: () => copyPrompt(config?.prompt ?? ''),
    onRetry: () => setAttempt(attempt + 1),
    onImport: () => void submit(),
  };
}

const tooLong = (limit: number) => i18n.t('memory.import.tooLong', { limit });

export function rejectionMessage({ reason, maxChars }: MemoryImportPasteAnswer & { accepted: false }, configuredMaxChars: number): string {
  switch (reason) {
    case 'too_long':
      return tooLong(maxChars ?? configuredMaxChars);
    case 'is_prompt':
      return i18n.t('memory.import.replyInstead');
    case 'empty':
      return i18n.t('memory.import.pastePlaceholder');
    default:
      return i18n.t('memory.import.submitFailed');
  }
}
