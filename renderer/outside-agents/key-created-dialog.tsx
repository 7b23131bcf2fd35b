import KeyRound from 'lucide-react/icons/key-round';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { SegmentedTabs } from '../ui/controls/segmented-tabs.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { Warning } from './agent-abilities.tsx';
import styles from './agents.module.css';
import { CopyButton } from './copy-button.tsx';
import { CopyableBlock } from './copyable-block.tsx';
import { mcpConfigurationJson, mcpSetupPrompt } from './setup-texts.ts';
import { createdMetaLine } from './texts.ts';
import type { McpControls, McpKeyGrant } from './use-settings-mcp-keys.ts';

interface KeyCreatedDialogProps extends Pick<McpControls, 'onCopyText'> {
  grant: McpKeyGrant | null;
  onClose(): void;
}

/** Shows a new key, once. Until it was copied, the dialog closes by its own button only: a slip would lose the key. */
export function KeyCreatedDialog({ grant, onCopyText, onClose }: KeyCreatedDialogProps) {
  const { t } = useTranslation();
  /** Stays in the dialog while it leaves. */
  const [shown, setShown] = useState(grant);
  const [tab, setTab] = useState<'ai' | 'manual'>('ai');
  const [hasCopied, setCopied] = useState(false);
  const [isToPaste, setToPaste] = useState(false);
  if (grant && grant !== shown) {
    setShown(grant);
    setTab('ai');
    setCopied(false);
  }
  if (!shown) return null;

  const { key, apiKey, mcpUrl } = shown;
  const prompt = mcpSetupPrompt(mcpUrl, apiKey);
  const copy =
    onCopyText &&
    (async (text: string) => {
      const isCopied = await onCopyText(text);
      if (isCopied && text.includes(apiKey)) setCopied(true);
      return isCopied;
    });
  return (
    <DialogChrome
      open={grant !== null}
      onClose={onClose}
      title={t('settings.mcp.created.title')}
      dismissible={hasCopied}
      footer={
        <>
          <Button onClick={onClose}>{t('settings.mcp.agents.enterCode.done')}</Button>
          {tab === 'ai' && copy && (
            <CopyButton
              label={t('settings.mcp.created.copy')}
              nextLabel={t('settings.mcp.agents.dialog.pasteMessage')}
              copied={isToPaste}
              onCopy={() => void copy(prompt).then(setToPaste)}
              onSettle={() => setToPaste(false)}
            />
          )}
        </>
      }
    >
      <p className={styles.meta}>
        <KeyRound {...iconStroke(16)} aria-hidden />
        <span>{createdMetaLine(key)}</span>
      </p>
      <SegmentedTabs<'ai' | 'manual'>
        tabs={[
          { id: 'ai', label: t('settings.mcp.created.setupAi') },
          { id: 'manual', label: t('settings.mcp.created.setupManual') },
        ]}
        activeId={tab}
        label={t('settings.mcp.created.setupLabel')}
        onChange={setTab}
      />
      {tab === 'ai' ? (
        <Labelled label={t('settings.mcp.created.instructionsHint')}>
          <CopyableBlock tall text={prompt} onCopyText={copy} />
        </Labelled>
      ) : (
        <>
          <Labelled label={t('settings.mcp.created.keyLabel')}>
            <CopyableBlock text={apiKey} onCopyText={copy} />
          </Labelled>
          <Labelled label={t('settings.mcp.created.urlLabel')}>
            <CopyableBlock text={mcpUrl} onCopyText={copy} />
          </Labelled>
          <Labelled label={t('settings.mcp.created.jsonLabel')}>
            <CopyableBlock tall text={mcpConfigurationJson(mcpUrl, apiKey)} onCopyText={copy} />
          </Labelled>
        </>
      )}
      <Warning>{t('settings.mcp.created.warning')}</Warning>
    </DialogChrome>
  );
}

/** A text to copy under what it is called. */
export const Labelled = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own box
  <div role="group" aria-label={label} className={styles.field}>
    <span>{label}</span>
    {children}
  </div>
);
