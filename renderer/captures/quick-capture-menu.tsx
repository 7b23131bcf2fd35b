import CircleDot from 'lucide-react/icons/circle-dot';
import FileText from 'lucide-react/icons/file-text';
import Flag from 'lucide-react/icons/flag';
import Paperclip from 'lucide-react/icons/paperclip';
import Scan from 'lucide-react/icons/scan';
import { type ChangeEvent, type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { type PickKind, QUICK_CAPTURE_DOCUMENT_EXTENSIONS, QUICK_CAPTURE_MEDIA_EXTENSIONS } from '../../common/quick-capture.ts';
import { ListAiIcon } from '../ui/images/glyphs.tsx';
import { type ActionCommand, ActionMenu, type ActionMenuProps } from '../ui/menus/action-menu.tsx';
import { takePickedFiles } from '../ui/picked-files.ts';
import type { QuickCaptureControls, QuickCaptureEntry } from './quick-capture-controls.ts';

const ACCEPTED_FILES = [...QUICK_CAPTURE_MEDIA_EXTENSIONS, ...QUICK_CAPTURE_DOCUMENT_EXTENSIONS].map((name) => `.${name}`).join();

export interface QuickCaptureRowsOptions {
  /** Lets the user choose files in the host's own way, in place of the page's. */
  pickFiles?: ((kind: PickKind) => void) | undefined;
  generateRecap?: { readonly disabled: boolean; readonly onSelect: () => void } | undefined;
}

export interface QuickCaptureRows {
  rows: ActionCommand[];
  /** The page's own way to choose files, which the host must draw. */
  pickers: ReactNode;
}

export function useQuickCaptureRows(
  controls: QuickCaptureControls,
  { pickFiles, generateRecap }: QuickCaptureRowsOptions = {},
): QuickCaptureRows {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  const { busy, canScreenshot, canCaptureAudio, canHighlight } = controls;

  const choose = (action: () => void, entry?: QuickCaptureEntry) => () => {
    controls.onEntrySelected(entry);
    action();
  };
  const onChange = ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    const files = takePickedFiles(currentTarget);
    if (files.length > 0) controls.onPickedFiles(files, 'mixed');
  };

  const screenshot: ActionCommand = {
    key: 'screenshot',
    label: t('chat.quickCapture.menu.takeScreenshot'),
    icon: Scan,
    disabled: busy,
    onSelect: choose(controls.onScreenshot),
  };
  const rows: ActionCommand[] = [
    {
      key: 'addFilesAndPhotos',
      label: t('chat.quickCapture.menu.addFilesAndPhotos'),
      icon: Paperclip,
      disabled: busy,
      onSelect: choose(() => (pickFiles ? pickFiles('mixed') : input.current?.click()), 'files'),
    },
    ...(canScreenshot ? [screenshot] : []),
    {
      key: 'addNotes',
      label: t('chat.quickCapture.menu.addNote'),
      icon: FileText,
      disabled: busy,
      onSelect: choose(controls.onOpenNote, 'note'),
    },
    {
      key: 'captureAudio',
      label: t('chat.quickCapture.menu.captureAudio'),
      icon: CircleDot,
      separatorBefore: true,
      disabled: busy || !canCaptureAudio,
      onSelect: choose(controls.onCaptureAudio, 'record_audio'),
    },
    {
      key: 'highlight',
      label: t('chat.quickCapture.menu.highlight'),
      icon: Flag,
      disabled: busy || !canHighlight,
      onSelect: choose(controls.onHighlight, 'highlight'),
    },
  ];
  if (generateRecap) {
    rows.push({
      key: 'generateRecap',
      label: t('chat.quickCapture.menu.generateRecap'),
      icon: ListAiIcon,
      separatorBefore: true,
      disabled: generateRecap.disabled,
      onSelect: choose(generateRecap.onSelect),
    });
  }
  const pickers = pickFiles ? null : <input ref={input} type="file" multiple hidden accept={ACCEPTED_FILES} onChange={onChange} />;
  return { rows, pickers };
}

export interface QuickCaptureMenuProps
  extends Pick<ActionMenuProps, 'trigger' | 'onOpenChange' | 'triggerActivation' | 'contentClassName'> {
  controls: QuickCaptureControls;
  generateRecap?: QuickCaptureRowsOptions['generateRecap'];
  placement?: Pick<ActionMenuProps, 'align' | 'side' | 'sideOffset'>;
}

/** Keeps a thought, a file, a moment or some sound of the running listening. */
export function QuickCaptureMenu({ controls, generateRecap, placement, onOpenChange, ...menu }: QuickCaptureMenuProps) {
  const { rows, pickers } = useQuickCaptureRows(controls, { generateRecap });
  return (
    <>
      <ActionMenu
        align="start"
        {...placement}
        {...menu}
        items={rows}
        onOpenChange={(open) => {
          controls.onMenuOpenChange(open);
          onOpenChange?.(open);
        }}
      />
      {pickers}
    </>
  );
}
