import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { AgentAbilities, Warning } from './agent-abilities.tsx';
import { ERROR_KEY } from './agent-sign-in.ts';
import { ownNameOf } from './texts.ts';
import type { AgentSignInProps } from './use-agent-sign-in.ts';

/** Asks whether an agent may read the memory that wants to sign in by itself. */
export function McpAgentSignInDialog({ open, state, onApprove, onDeny, onRetry, onClose }: AgentSignInProps) {
  const { t } = useTranslation();
  const frame = (title: string, body: ReactNode, footer: ReactNode) => (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={title}
      busy={state.is === 'ready' && state.deciding !== null}
      showClose={state.is === 'ready'}
      footer={footer}
    >
      {body}
    </DialogChrome>
  );
  const close = <Button onClick={onClose}>{t('common.closePlain')}</Button>;

  switch (state.is) {
    case 'loading':
      return frame(t('settings.mcp.agents.connectTitle'), <p role="status">{t('common.loading')}</p>, close);
    case 'error':
      return frame(
        t('settings.mcp.agents.connectTitle'),
        <p role="alert">{t(ERROR_KEY[state.reason])}</p>,
        <>
          {close}
          {state.retry && (
            <Button variant="primary" onClick={onRetry}>
              {t('common.retry')}
            </Button>
          )}
        </>,
      );
    case 'decided':
      return frame(
        t(state.approved ? 'settings.mcp.agents.signIn.connected' : 'settings.mcp.agents.signIn.denied'),
        null,
        <Button variant="primary" onClick={onClose}>
          {t('settings.mcp.agents.enterCode.done')}
        </Button>,
      );
    case 'ready': {
      const { agentName, scopes, destination, fromLink } = state.request;
      const isDeciding = state.deciding !== null;
      return frame(
        t('settings.mcp.agents.signIn.title', { name: ownNameOf(agentName) }),
        <>
          <AgentAbilities scopes={scopes} />
          {destination && <p>{t('settings.mcp.agents.signIn.destination', { host: destination })}</p>}
          {fromLink && <Warning>{t('settings.mcp.agents.signIn.warning')}</Warning>}
        </>,
        <>
          <Button disabled={isDeciding} pending={state.deciding === 'deny'} onClick={onDeny}>
            {t('settings.mcp.agents.signIn.deny')}
          </Button>
          <Button variant="primary" disabled={isDeciding} pending={state.deciding === 'approve'} onClick={onApprove}>
            {t('settings.mcp.agents.signIn.approve')}
          </Button>
        </>,
      );
    }
  }
}
