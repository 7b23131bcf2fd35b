import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { OnboardingProfessionOptions } from '../../common/services/onboarding.ts';
import type { RoleAnswer } from './role-answer.ts';
import styles from './role-question.module.css';
import { MessageText } from './talk.tsx';

export interface RoleQuestionProps {
  professions: OnboardingProfessionOptions;
  answer: RoleAnswer;
  disabled: boolean;
  /** The question is open; afterwards only its words stay. */
  open: boolean;
  onAnswer(answer: RoleAnswer): void;
  onSubmit(): void;
}

/** Four words of this length stand in a row; with a longer one there are three. */
const LONGEST_IN_FOUR_COLUMNS = 15;

export function RoleQuestion({ professions, answer, disabled, open, onAnswer, onSubmit }: RoleQuestionProps) {
  const { t } = useTranslation();
  const id = useId();
  const options = professions.groups.flatMap(({ id: groupId, options }) => options.map((option) => ({ groupId, option })));
  const isChosen = (role: (typeof options)[number]) =>
    !('typed' in answer) && answer.groupId === role.groupId && answer.option === role.option;
  return (
    <>
      <MessageText text={t('onboarding.chat.professionPrompt')} />
      <h2 id={id}>{t('onboarding.chat.professionHeading')}</h2>
      {open && (
        <fieldset
          className={styles.roles}
          aria-labelledby={id}
          disabled={disabled}
          onKeyDown={({ key }) => key === 'Enter' && onSubmit()}
          data-wide={options.some(({ option }) => option.length > LONGEST_IN_FOUR_COLUMNS) || undefined}
        >
          {options.map((role) => (
            <label key={`${role.groupId}:${role.option}`} className={styles.role}>
              <input type="radio" name={id} checked={isChosen(role)} onChange={() => onAnswer(role)} />
              {role.option}
            </label>
          ))}
        </fieldset>
      )}
    </>
  );
}
