import { type ChangeEvent, type FormEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Generation } from '../../common/concurrency/generation.ts';
import { Button } from '../ui/controls/button.tsx';
import { Input } from '../ui/controls/field.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { AgentAbilities, CodeWarning } from './agent-abilities.tsx';
import { CODE_PLACEHOLDER, formatAgentCode, isCompleteAgentCode } from './agent-code.ts';
import styles from './agents.module.css';
import { ownNameOf } from './texts.ts';
import type { AgentCodeResult, AgentSummary } from './use-settings-mcp-keys.ts';

interface EnterCodeDialogProps {
  open: boolean;
  onLookup(code: string): Promise<AgentCodeResult>;
  onConnect(code: string): Promise<AgentCodeResult>;
  onClose(): void;
}

type FailureReason = Extract<AgentCodeResult, { ok: false }>['reason'];

/** The notice of any other failure comes from whoever made the call. */
const ERROR_KEY = {
  'invalid-code': 'settings.mcp.agents.enterCode.invalid',
  'rate-limited': 'settings.mcp.agents.enterCode.rateLimited',
  failed: undefined,
} as const satisfies Record<FailureReason, string | undefined>;

type Step =
  | { readonly is: 'entering' | 'looking-up' }
  | { readonly is: 'error'; readonly reason: FailureReason }
  | { readonly is: 'confirming' | 'connecting' | 'connected'; readonly agent: AgentSummary };

const EMPTY = { code: '', step: { is: 'entering' } as Step };

/** Lets in the agent that has shown the user a code, once they have seen what it asks for. */
export function McpEnterCodeDialog({ open, onLookup, onConnect, onClose }: EnterCodeDialogProps) {
  const { t } = useTranslation();
  const formId = useId();
  const [{ code, step }, setState] = useState(EMPTY);
  /** Answers that come after the dialog was closed are dropped. */
  const openings = useRef(new Generation());
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setState(EMPTY);
  }
  useLayoutEffect(() => (open ? () => void openings.current.next() : undefined), [open]);

  const run = async (working: Step, call: EnterCodeDialogProps['onLookup'], next: 'confirming' | 'connected') => {
    const isCurrent = openings.current.next();
    setState({ code, step: working });
    const result = await call(code);
    if (isCurrent()) setState({ code, step: result.ok ? { is: next, agent: result } : { is: 'error', reason: result.reason } });
  };
  const lookUp = (event: FormEvent) => {
    event.preventDefault();
    if (isCompleteAgentCode(code) && (step.is === 'entering' || step.is === 'error'))
      void run({ is: 'looking-up' }, onLookup, 'confirming');
  };

  const isBusy = step.is === 'looking-up' || step.is === 'connecting';
  const cancel = (
    <Button disabled={isBusy} onClick={onClose}>
      {t('common.cancel')}
    </Button>
  );
  const frame = { open, onClose, busy: isBusy };
  if (!('agent' in step)) {
    const errorKey = step.is === 'error' ? ERROR_KEY[step.reason] : undefined;
    return (
      <DialogChrome
        {...frame}
        title={t('settings.mcp.agents.enterCode.title')}
        description={t('settings.mcp.agents.enterCode.description')}
        footer={
          <>
            {cancel}
            <Button type="submit" form={formId} variant="primary" disabled={!isCompleteAgentCode(code)} pending={isBusy}>
              {t('settings.mcp.agents.connect')}
            </Button>
          </>
        }
      >
        <form id={formId} onSubmit={lookUp}>
          <CodeField
            code={code}
            disabled={isBusy}
            error={errorKey && t(errorKey)}
            onChange={(code) => setState({ code, step: { is: 'entering' } })}
          />
        </form>
        <CodeWarning />
      </DialogChrome>
    );
  }

  const { agentName, scopes } = step.agent;
  const name = ownNameOf(agentName);
  if (step.is === 'connected')
    return (
      <DialogChrome
        {...frame}
        title={t('settings.mcp.agents.enterCode.connected', { name })}
        footer={
          <Button variant="primary" onClick={onClose}>
            {t('settings.mcp.agents.enterCode.done')}
          </Button>
        }
      >
        <AgentAbilities scopes={scopes} />
      </DialogChrome>
    );
  return (
    <DialogChrome
      {...frame}
      title={t('settings.mcp.agents.enterCode.confirmTitle', { name })}
      footer={
        <>
          {cancel}
          <Button
            variant="primary"
            pending={isBusy}
            onClick={() => void run({ is: 'connecting', agent: step.agent }, onConnect, 'connected')}
          >
            {t('settings.mcp.agents.connect')}
          </Button>
        </>
      }
    >
      <AgentAbilities scopes={scopes} />
      <CodeWarning />
    </DialogChrome>
  );
}

interface CodeFieldProps {
  code: string;
  disabled: boolean;
  error: string | undefined;
  onChange(code: string): void;
}

function CodeField({ code, disabled, error, onChange }: CodeFieldProps) {
  const { t } = useTranslation();
  const [id, errorId] = [useId(), useId()];
  const field = useRef<HTMLInputElement>(null);
  const caret = useRef<number>(undefined);
  const type = ({ target }: ChangeEvent<HTMLInputElement>) => {
    caret.current = formatAgentCode(target.value.slice(0, target.selectionStart ?? undefined)).length;
    onChange(formatAgentCode(target.value));
  };
  // A field that is disabled loses the focus.
  useEffect(() => {
    if (!disabled) field.current?.focus();
  }, [disabled]);
  // A text that is written otherwise than it was typed would take the cursor to its end.
  useLayoutEffect(() => {
    if (caret.current !== undefined) field.current?.setSelectionRange(caret.current, caret.current);
    caret.current = undefined;
  });
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{t('settings.mcp.agents.enterCode.fieldLabel')}</label>
      <Input
        ref={field}
        id={id}
        className={styles.code}
        placeholder={CODE_PLACEHOLDER}
        autoComplete="off"
        autoCapitalize="characters"
        autoCorrect="off"
        spellCheck={false}
        value={code}
        disabled={disabled}
        tone={error ? 'error' : 'default'}
        aria-invalid={error !== undefined || undefined}
        aria-describedby={error && errorId}
        onChange={type}
      />
      {error && (
        <p id={errorId} role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </div>
  );
}
