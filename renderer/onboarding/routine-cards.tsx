import { useTranslation } from 'react-i18next';
import type { OnboardingRoutineRecommendation } from '../../common/services/onboarding.ts';
import { SidekickIcon } from '../routines/sidekick-icon.tsx';
import { Switch } from '../ui/controls/switch.tsx';
import styles from './routine-cards.module.css';
import { MOST_ROUTINES } from './routine-choice.ts';

export interface RoutineCardsProps {
  routines: readonly OnboardingRoutineRecommendation[];
  chosen: readonly string[];
  /** The choice is made. */
  disabled: boolean;
  onToggle(routineId: string): void;
}

/** The routines that may suit the user, each with a switch. */
export function RoutineCards({ routines, chosen, disabled, onToggle }: RoutineCardsProps) {
  const { t } = useTranslation();
  return (
    <ul className={styles.cards} aria-label={t('onboarding.routines.title')}>
      {routines.map(({ routineId, title, goal, whenText, icon, iconUrl }) => {
        const isChosen = chosen.includes(routineId);
        return (
          <li key={routineId} className={styles.card} data-surface>
            <SidekickIcon icon={icon} iconUrl={iconUrl} size={48} />
            <span className={styles.texts}>
              <h3>{title}</h3>
              <span>{goal}</span>
              <small>{whenText}</small>
            </span>
            <Switch
              label={title}
              checked={isChosen}
              disabled={disabled || (!isChosen && chosen.length >= MOST_ROUTINES)}
              onChange={() => onToggle(routineId)}
            />
          </li>
        );
      })}
    </ul>
  );
}
