import Check from 'lucide-react/icons/check';
import Copy from 'lucide-react/icons/copy';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { useCopied } from '../../ui/use-copied.ts';

const COPIED_RESET_MS = 2500;

/** Copies the prompt, and says for a moment that it has. */
export function CopyButton({ label, onCopy }: { label: string; onCopy: () => Promise<boolean> }) {
  const { t } = useTranslation();
  const [isCopied, showCopied] = useCopied(COPIED_RESET_MS);
  const copy = async () => {
    if (await onCopy()) showCopied();
  };
  const Icon = isCopied ? Check : Copy;
  return (
    <Button size="compact" onClick={() => void copy()}>
      <Icon {...iconStroke(14)} aria-hidden />
      {isCopied ? t('memory.import.copiedShort') : label}
    </Button>
  );
}
