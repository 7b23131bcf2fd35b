import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Generation } from '../../common/concurrency/generation.ts';
import type { SettingsMcpAgent, SettingsMcpRoute } from './queries.ts';
import type { McpConnectMessage, McpControls } from './use-settings-mcp-keys.ts';

export interface RouteCopy {
  readonly text: string;
  /** A message is on its way that takes the place of the text. */
  readonly isPreparing: boolean;
  /** Until the message ends. Null for a text that lasts. */
  readonly secondsLeft: number | null;
  refresh(): void;
  readonly copied: boolean;
  copy(): Promise<void>;
  /** The button goes back to what it said before. */
  settle(): void;
}

/**
 * What the user copies to connect an agent in one of its ways. Each new message ends the one before it, so one that was made
 * stays, whatever else the user looks at, until it ends, the dialog closes or the user asks for another. Each opening of the dialog
 * has a component of its own.
 */
export function useRouteCopy(
  agent: SettingsMcpAgent,
  route: SettingsMcpRoute | undefined,
  { onRequestConnectMessage, onCopyText }: McpControls,
  open: boolean,
): RouteCopy {
  const isCoded = route?.method === 'message' && route.connectCode && onRequestConnectMessage !== undefined;
  const [issued, setIssued] = useState<McpConnectMessage | null>(null);
  const [isPreparing, setPreparing] = useState(false);
  const [copied, setCopied] = useState(false);
  const requests = useRef(new Generation());
  const secondsLeft = useSecondsLeft(issued?.expiresAt);

  const refresh = async () => {
    const isLatest = requests.current.next();
    if (!isCoded) return;
    setPreparing(true);
    const message = await onRequestConnectMessage(agent.id);
    if (!isLatest()) return;
    setPreparing(false);
    if (!message) return;
    setIssued(message);
    setCopied(false);
  };

  // What is still on its way when the dialog closes belongs to nobody any more.
  useEffect(() => (open ? () => void requests.current.next() : undefined), [open]);

  const show = useEffectEvent(() => {
    setCopied(false);
    if (!isPreparing && !secondsLeft) void refresh();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each way that the user looks at
  useEffect(() => {
    if (open) show();
  }, [open, route?.method, isCoded]);

  const shown = isCoded ? issued : null;
  const text = shown?.message ?? route?.copyText ?? '';
  return {
    text,
    isPreparing: isCoded && isPreparing,
    secondsLeft: shown && secondsLeft,
    refresh: () => void refresh(),
    copied,
    async copy() {
      if (await onCopyText?.(text)) setCopied(true);
    },
    settle: () => setCopied(false),
  };
}

/** Whole seconds until a Unix time, never below 0. */
function useSecondsLeft(until: number | undefined): number | null {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (until === undefined) return;
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [until]);
  return until === undefined ? null : Math.max(0, Math.round(until - now / 1000));
}
