import { type ReactNode, useId } from 'react';
import { useTranslation } from 'react-i18next';
import { BareInput } from '../../ui/controls/field.tsx';
import { PageTitle } from '../../ui/workspace/page-title.tsx';
import styles from './person-edit-head.module.css';

/** Who somebody is to the user, in one line. */
export interface PersonHeadline {
  readonly value: string;
  readonly maxLength: number;
  readonly disabled: boolean;
  readonly onChange: (value: string) => void;
}

/** The field for the name, and below it the one for the headline. */
export const PersonEditHead = ({ titleField, headline }: { titleField: ReactNode; headline: PersonHeadline | null }) => (
  <div className={styles.head}>
    <PageTitle>{titleField}</PageTitle>
    {headline && <PersonHeadlineField field={headline} />}
  </div>
);

export function PersonHeadlineField({ field: { value, maxLength, disabled, onChange } }: { field: PersonHeadline }) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <div className={styles.headline}>
      <label htmlFor={id}>{t('memory.people.document.headline')}</label>
      <BareInput
        id={id}
        value={value}
        maxLength={maxLength}
        disabled={disabled}
        placeholder={t('memory.people.document.headlinePlaceholder')}
        data-text-selectable="true"
        onChange={({ target }) => onChange(target.value.replace(/[\r\n]+/g, ' '))}
      />
      <span aria-hidden>
        {value.length}/{maxLength}
      </span>
    </div>
  );
}
