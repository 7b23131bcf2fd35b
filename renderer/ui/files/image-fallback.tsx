import Image from 'lucide-react/icons/image';
import type { KeyboardEvent, MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../class-names.ts';
import { Button } from '../controls/button.tsx';
import styles from './image-fallback.module.css';

export interface ImageFallbackProps {
  variant?: 'thumbnail' | 'preview';
  onRetry?: () => void;
  className?: string;
}

const keepFromHost = (event: KeyboardEvent) => event.stopPropagation();

/** Stands in the place of a picture that can't be shown. */
export function ImageFallback({ variant = 'thumbnail', onRetry, className }: ImageFallbackProps) {
  const { t } = useTranslation();
  const text = t('chat.card.generic.imageUnavailable');
  const box = { className: classNames(styles.fallback, className), 'data-image-fallback': variant };
  if (variant === 'thumbnail') {
    return (
      <span {...box} role="img" aria-label={text}>
        <Image size={18} strokeWidth={1.7} aria-hidden />
      </span>
    );
  }
  /** The host may be a link or a card, which the button must not open. */
  const retry = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onRetry?.();
  };
  return (
    <span {...box} role="status">
      <Image size={24} strokeWidth={1.7} aria-hidden />
      {text}
      {onRetry && (
        <Button onClick={retry} onKeyDown={keepFromHost} onKeyUp={keepFromHost}>
          {t('common.retry')}
        </Button>
      )}
    </span>
  );
}
