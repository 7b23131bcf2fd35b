import Ellipsis from 'lucide-react/icons/ellipsis';
import type { MouseEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../controls/icon-button.tsx';
import { iconStroke } from '../controls/icon-stroke.ts';
import styles from './card-menu-button.module.css';

/** Opens the menu of a card from its corner. It stands directly in the card, and shows while that is pointed at. */
export function CardMenuButton({
  disabled = false,
  onClick,
}: {
  disabled?: boolean;
  onClick: (event: MouseEvent<HTMLButtonElement>) => void;
}) {
  const { t } = useTranslation();
  return (
    <IconButton label={t('common.moreActions')} variant="ghost" size="md" className={styles.button} disabled={disabled} onClick={onClick}>
      <Ellipsis {...iconStroke(18)} aria-hidden />
    </IconButton>
  );
}
