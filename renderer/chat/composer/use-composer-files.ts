import { type ClipboardEvent, type DragEvent, type RefObject, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { localSize } from '../../../common/i18n/languages.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useLatest } from '../../use-latest.ts';
import { looksLikeImage } from '../messages/attachments.ts';
import { MAX_ATTACHMENTS } from './composer-attachments.ts';
import {
  CHAT_ATTACHMENT_MAX_LABEL,
  chooseFiles,
  droppedFiles,
  hasFiles,
  type OfferedFiles,
  type PastedContent,
  pastedContent,
  pastePlan,
} from './offered-files.ts';

const CHAT_ATTACHMENT_ERROR_TOAST_ID = 'chat-attachment-error';
const NAMED_FILES = 3;

/** How a problem with a file is told: the newest in place of the one before. */
function useRefusalNotice() {
  const { t, i18n } = useTranslation();
  const descriptions = {
    tooLarge: () => t('chat.attachment.tooLarge').replace('{size}', localSize(CHAT_ATTACHMENT_MAX_LABEL, i18n.language)),
    unreadable: () => t('chat.attachment.readError'),
    tooMany: (surplus: readonly File[]) => {
      const names = surplus.slice(0, NAMED_FILES).map(({ name }) => name);
      return [...names, ...(surplus.length > NAMED_FILES ? ['…'] : [])].join(', ');
    },
  };
  return (refusal: keyof typeof descriptions, surplus: readonly File[] = []) =>
    notify.error(t('chat.attachment.uploadError'), { id: CHAT_ATTACHMENT_ERROR_TOAST_ID, description: descriptions[refusal](surplus) });
}

/** So long, a message waits for a file that was pasted just before. After that, the user has to send it again. */
const PASTE_PATIENCE_MS = 5000;

export interface ComposerFilesOptions {
  /** How many are there already. */
  count: number;
  onPickFiles: (files: readonly File[]) => void;
  field: RefObject<HTMLTextAreaElement | null>;
}

/** The three ways in which files come to a composer: chosen, dropped and pasted. */
export function useComposerFiles(options: ComposerFilesOptions) {
  const { field } = options;
  const notifyRefusal = useRefusalNotice();
  const [pastes] = useState(() => new Set<PastedContent>());
  const next = useRef<() => void>(undefined);
  // A paste may be answered after the user has gone on.
  const latest = useLatest(options);

  const offer = (offered: OfferedFiles) => {
    const { count, onPickFiles } = latest.current;
    const { files, refusal, surplus } = chooseFiles(offered, Math.max(0, MAX_ATTACHMENTS - count));
    if (refusal) notifyRefusal(refusal, surplus);
    if (files.length > 0) onPickFiles(files);
  };

  const onPaste = (event: ClipboardEvent<HTMLTextAreaElement>) => {
    const pasted = pastedContent(event.clipboardData);
    if (pasted.isPlain && !window.zelu?.clipboard.readCopiedFiles) return;
    event.preventDefault();
    pastes.add(pasted);
    void finishPaste(pasted, selectionOf(event.currentTarget)).finally(() => {
      // By then the text is drawn.
      if (pastes.delete(pasted)) setTimeout(goOn);
    });
    setTimeout(() => {
      if (pastes.delete(pasted)) next.current = undefined;
    }, PASTE_PATIENCE_MS);
  };

  function goOn(): void {
    if (pastes.size > 0) return;
    const action = next.current;
    next.current = undefined;
    if (field.current) action?.();
  }

  /** Answers whether something pasted is still on its way. The action then follows it, once however often it is asked for. */
  const holdForPaste = (action: () => void): boolean => {
    if (pastes.size === 0) return false;
    next.current = action;
    return true;
  };

  async function finishPaste(pasted: PastedContent, selection: TextSelection): Promise<void> {
    const readCopiedFiles = window.zelu?.clipboard.readCopiedFiles;
    // Without a reader, the paste ends before the next key is pressed.
    const copied = readCopiedFiles ? await readCopiedFiles().catch(() => NO_FILES) : NO_FILES;
    const { offered, wantsRichTextImages, text } = pastePlan(pasted, copied);
    if (offered) offer(offered);
    if (wantsRichTextImages) void offerRichTextImages();
    if (text) insertText(field.current, text, selection);
  }

  async function offerRichTextImages(): Promise<void> {
    const images = (await window.zelu?.clipboard.readRichTextClipboardImages?.().catch(() => [])) ?? [];
    const files = images.map(({ name, type, data }) => new File([data], name, { type }));
    offer({ files: files.filter(({ name, type }) => looksLikeImage(name, type)) });
  }

  return { offer, onPaste, holdForPaste };
}

const NO_FILES = { kind: 'none' } as const;

interface TextSelection {
  readonly text: string;
  readonly start: number;
  readonly end: number;
}

const selectionOf = ({ value, selectionStart, selectionEnd }: HTMLTextAreaElement): TextSelection => ({
  text: value,
  start: selectionStart,
  end: selectionEnd,
});

/** Types the text where it was pasted, unless the field has changed since. The user can undo it like any other typing. */
function insertText(field: HTMLTextAreaElement | null, text: string, { text: lastText, start, end }: TextSelection): void {
  if (!field || field.readOnly) return;
  field.focus({ preventScroll: true });
  if (field.value === lastText) field.setSelectionRange(start, end);
  document.execCommand('insertText', false, text);
}

/** Takes dropped files. While it is closed, the window refuses them as everywhere else. */
export function useFileDrop(isOpen: boolean, offer: (offered: OfferedFiles) => void) {
  const [isOver, setOver] = useState(false);
  const takes = ({ dataTransfer }: DragEvent) => isOpen && hasFiles(dataTransfer);
  const zone = {
    onDragOver: (event: DragEvent) => {
      if (!takes(event)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'copy';
      setOver(true);
    },
    onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
      if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setOver(false);
    },
    onDrop: (event: DragEvent) => {
      setOver(false);
      if (!takes(event)) return;
      event.preventDefault();
      offer(droppedFiles(event.dataTransfer));
    },
  };
  return { isOver: isOver && isOpen, zone };
}
