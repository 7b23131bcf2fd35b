import Check from 'lucide-react/icons/check';
import Copy from 'lucide-react/icons/copy';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { useCopied } from '../ui/use-copied.ts';
import styles from './agents.module.css';
import type { McpControls } from './use-settings-mcp-keys.ts';

const COPIED_FEEDBACK_MS = 1600;

interface CopyableBlockProps extends Pick<McpControls, 'onCopyText'> {
  text: string;
  /** For long texts. */
  tall?: boolean;
}

/** A text as it is, with a button that copies it. */
export function CopyableBlock({ text, tall = false, onCopyText }: CopyableBlockProps) {
  const { t } = useTranslation();
  const [isCopied, showCopied] = useCopied(COPIED_FEEDBACK_MS);
  const copy = async () => {
    if ((await onCopyText?.(text)) && !isCopied) showCopied();
  };
  const Glyph = isCopied ? Check : Copy;
  return (
    <div className={styles.block} data-tall={tall || undefined}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long texts are scrolled with keys */}
      <pre tabIndex={0} data-text-selectable>
        {text}
      </pre>
      {onCopyText && (
        <IconButton
          variant="ghost"
          size="sm"
          label={t(isCopied ? 'settings.mcp.created.copied' : 'settings.mcp.created.copy')}
          onClick={() => void copy()}
        >
          <Glyph {...iconStroke(14)} aria-hidden />
        </IconButton>
      )}
    </div>
  );
}
