import Import from 'lucide-react/icons/import';
import type { Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { PageActionButton } from '../../ui/controls/page-action-button.tsx';
import { Spinner } from '../../ui/controls/spinner.tsx';

export interface MemoryImportButtonProps {
  importing?: boolean;
  onClick: () => void;
  ref?: Ref<HTMLButtonElement>;
}

export function MemoryImportButton({ importing = false, onClick, ref }: MemoryImportButtonProps) {
  const { t } = useTranslation();
  return (
    <PageActionButton
      ref={ref}
      icon={importing ? <Spinner size={12} /> : <Import {...iconStroke(16)} aria-hidden />}
      iconInset="standard"
      aria-busy={importing || undefined}
      onClick={onClick}
    >
      {t('memory.import.action')}
    </PageActionButton>
  );
}
