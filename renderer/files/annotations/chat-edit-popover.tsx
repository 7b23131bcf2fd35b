import Check from 'lucide-react/icons/check';
import Mic from 'lucide-react/icons/mic';
import Trash2 from 'lucide-react/icons/trash-2';
import X from 'lucide-react/icons/x';
import { type ComponentType, type RefObject, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { keepFocus } from '../../chat/composer/composer-actions.tsx';
import type { ComposerVoice } from '../../chat/composer/composer-controls.ts';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton, type IconButtonProps } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { isComposing } from '../../ui/input-method.ts';
import { useFocusAfterPanel } from '../../workspace/page-focus.ts';
import styles from './annotation-layer.module.css';
import type { Place } from './popover-place.ts';
import { VoiceLevelWaveform } from './voice-level-waveform.tsx';

export interface ChatEditPopoverProps {
  ref: RefObject<HTMLDivElement | null>;
  comment: string;
  voice: ComposerVoice;
  /** Null while it is measured. */
  place: Place | null;
  onChange: (comment: string) => void;
  onConfirm: () => void;
  onCancel: () => void;
  onDelete: () => void;
}

/** What should become of a marked passage, typed or spoken. */
export function ChatEditPopover({ ref, comment, voice, place, onChange, onConfirm, onCancel, onDelete }: ChatEditPopoverProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  const isTyping = voice.status === 'idle';
  const isPlaced = place !== null;
  useLayoutEffect(() => {
    if (!isTyping || !isPlaced || !field.current) return;
    field.current.focus({ preventScroll: true });
    field.current.setSelectionRange(field.current.value.length, field.current.value.length);
  }, [isTyping, isPlaced]);
  useFocusAfterPanel(ref, true);
  const label = t(isTyping ? 'chat.edit.commentPlaceholder' : 'chat.voice.listening');
  return (
    <div
      ref={ref}
      role="dialog"
      aria-label={label}
      aria-modal="false"
      className={styles.popover}
      data-measuring={!isPlaced}
      style={place ?? undefined}
    >
      {isTyping ? (
        <textarea
          ref={field}
          rows={2}
          autoComplete="off"
          value={comment}
          placeholder={label}
          aria-label={label}
          onChange={({ target }) => onChange(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || event.shiftKey || isComposing(event.nativeEvent)) return;
            event.preventDefault();
            onConfirm();
          }}
        />
      ) : (
        <VoiceLevelWaveform level={voice.level} />
      )}
      <div className={styles.buttons} {...keepFocus}>
        <Tool label={t('chat.edit.deleteAnnotation')} Icon={Trash2} className={styles.delete} onClick={onDelete} />
        {isTyping ? (
          <>
            <Tool label={t('chat.edit.voiceComment')} Icon={Mic} onClick={voice.onStart} />
            <Button size="compact" appearance="bare" onClick={onCancel}>
              {t('common.cancel')}
            </Button>
            <Button size="compact" variant="primary" onClick={onConfirm}>
              {t('chat.edit.saveComment')}
            </Button>
          </>
        ) : (
          <>
            <Tool label={t('chat.voice.cancel')} Icon={X} disabled={voice.status === 'stopping'} onClick={voice.onCancel} />
            <Tool label={t('chat.voice.done')} Icon={Check} disabled={voice.status !== 'recording'} onClick={voice.onConfirm} />
          </>
        )}
      </div>
    </div>
  );
}

function Tool({ label, Icon, className = '', ...button }: IconButtonProps & { Icon: ComponentType<ReturnType<typeof iconStroke>> }) {
  return (
    <IconButton label={label} variant="ghost" size="sm" className={`zelu-tooltip ${className}`} {...button}>
      <Icon {...iconStroke(16)} aria-hidden />
      <Tooltip label={label} />
    </IconButton>
  );
}
