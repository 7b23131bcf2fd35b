import type { LucideIcon } from 'lucide-react';
import AlarmClock from 'lucide-react/icons/alarm-clock';
import Check from 'lucide-react/icons/check';
import CircleAlert from 'lucide-react/icons/circle-alert';
import Loader from 'lucide-react/icons/loader';
import Pause from 'lucide-react/icons/pause';
import Sparkle from 'lucide-react/icons/sparkle';
import X from 'lucide-react/icons/x';

/** The colour of the dot in a card's header. */
export type CardHeaderStatus = 'needYou' | 'suggestion' | 'inProgress' | 'done' | 'failed' | 'insight';

const HEADER_STATUS: Readonly<Record<string, CardHeaderStatus>> = {
  need: 'needYou',
  need_you: 'needYou',
  needs_you: 'needYou',
  needyou: 'needYou',
  sugg: 'suggestion',
  suggested: 'suggestion',
  suggestion: 'suggestion',
  active: 'inProgress',
  in_progress: 'inProgress',
  inprogress: 'inProgress',
  done: 'done',
  critical: 'failed',
  failed: 'failed',
  warning: 'failed',
  insight: 'insight',
};

/** The assistant writes the same status in several ways. */
export function normalizeCardHeaderStatus(value: unknown): CardHeaderStatus | undefined {
  const word = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return Object.hasOwn(HEADER_STATUS, word) ? HEADER_STATUS[word] : undefined;
}

interface StatusMeta {
  readonly icon: LucideIcon;
  readonly labelKey: `task.status.${'need' | 'sugg' | 'active' | 'paused' | 'done' | 'failed' | 'cancelled' | 'scheduled' | 'unknown'}`;
  readonly color: string;
  readonly iconColor: string;
}

const shade = (family: string, step = 600) => `var(--zelu-color-${family}-${step})`;

/** In the shade that the other colours have, it couldn't be read on a dark card. */
const orchid = `light-dark(${shade('orchid')}, ${shade('orchid', 300)})`;

/** How the line above a card's headline shows a status. */
export const CARD_STATUS_META = {
  needYou: meta(CircleAlert, 'need', 'orange'),
  suggested: meta(Sparkle, 'sugg', 'violet'),
  inProgress: meta(Loader, 'active', 'blue'),
  done: meta(Check, 'done', 'green'),
  failed: meta(X, 'failed', 'red'),
  paused: meta(Pause, 'paused', 'lynch'),
  cancelled: meta(Pause, 'cancelled', 'lynch'),
  scheduled: { ...meta(AlarmClock, 'scheduled', 'orchid'), color: orchid, iconColor: orchid },
} as const satisfies Record<string, StatusMeta>;

export type CardStatus = keyof typeof CARD_STATUS_META;

const muted = { color: 'var(--zelu-foreground-muted)', iconColor: 'var(--zelu-foreground-muted)' };

/** How lists show the status of a task. Words that aren't here are shown like "active". */
export const STATUS_META = {
  need: meta(CircleAlert, 'need', 'orange', 500),
  sugg: meta(Sparkle, 'sugg', 'violet', 500),
  active: meta(Loader, 'active', 'blue', 500),
  paused: meta(Pause, 'paused', 'lynch', 500),
  done: meta(Check, 'done', 'green', 500),
  failed: meta(X, 'failed', 'red'),
  cancelled: meta(Pause, 'cancelled', 'lynch', 500),
  unknown: { icon: CircleAlert, labelKey: 'task.status.unknown', ...muted },
} as const satisfies Record<string, StatusMeta>;

function meta<W extends string>(icon: LucideIcon, word: W, family: string, iconStep = 600) {
  return { icon, labelKey: `task.status.${word}` as const, color: shade(family), iconColor: shade(family, iconStep) };
}
