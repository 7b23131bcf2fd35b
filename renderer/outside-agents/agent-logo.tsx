import CircleEllipsis from 'lucide-react/icons/circle-ellipsis';
import KeyRound from 'lucide-react/icons/key-round';
import Keyboard from 'lucide-react/icons/keyboard';
import { siClaude, siCursor } from 'simple-icons';
import { IconSvg } from '../ui/brands/icon-svg.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import styles from './agents.module.css';
import type { SettingsMcpAgent, SettingsMcpConnection } from './queries.ts';

/** The marks of the agents that are known by name. */

export const ClaudeIcon = () => (
  <IconSvg color={`#${siClaude.hex}`}>
    <path d={siClaude.path} />
  </IconSvg>
);

/** A knot of six loops. */
export const ChatGptIcon = () => (
  <IconSvg color="none">
    <g stroke="currentColor" strokeWidth="1.6" strokeLinejoin="round">
      {[0, 60, 120, 180, 240, 300].map((turn) => (
        <path key={turn} d="M12 8.2 8.7 6.3V4.9a3.3 3.3 0 0 1 6.2-1.6l3.3 5.6" transform={`rotate(${turn} 12 12)`} />
      ))}
    </g>
  </IconSvg>
);

export const CursorIcon = () => (
  <IconSvg color="currentColor">
    <path d={siCursor.path} />
  </IconSvg>
);

/** A ring with a stroke through it. */
export const GrokIcon = () => (
  <IconSvg color="none">
    <g stroke="currentColor" strokeWidth="2.2" strokeLinecap="round">
      <path d="M17.2 7.2A7 7 0 0 0 6.6 16.4M8.6 18.2a7 7 0 0 0 10-8.6" />
      <path d="m4 21.5 16.5-19" />
    </g>
  </IconSvg>
);

/** By the names that the service has for agents. */
const LOGOS: ReadonlyMap<string, () => React.ReactNode> = new Map([
  ['claude', ClaudeIcon],
  ['chatgpt', ChatGptIcon],
  ['dot', ChatGptIcon],
  ['grok', GrokIcon],
  ['local', CursorIcon],
]);

/** By the names that agents give themselves. */
const LOGO_BY_NAME: ReadonlyMap<string, string> = new Map([
  ['claude', 'claude'],
  ['chatgpt', 'chatgpt'],
  ['grok bot', 'grok'],
  ['cursor', 'local'],
]);

const plain = (name: string) => name.trim().toLowerCase();

export function mcpConnectionLogoId({ kind, name }: SettingsMcpConnection, agents: readonly SettingsMcpAgent[]): string | undefined {
  const own = plain(name);
  if (kind === 'key' || own === '') return undefined;
  return agents.find((agent) => plain(agent.name) === own)?.id ?? LOGO_BY_NAME.get(own);
}

const GLYPHS = { key: KeyRound, code: Keyboard, unknown: CircleEllipsis } as const;

/** An agent's mark in its tile, or a glyph for a key, a code or an agent without one. */
export function AgentLogo({ id, kind }: { id?: string | undefined; kind?: 'key' | 'code' | undefined }) {
  const Logo = kind ? undefined : LOGOS.get(id ?? '');
  const Glyph = GLYPHS[kind ?? 'unknown'];
  return (
    <span className={styles.logo} aria-hidden>
      {Logo ? <Logo /> : <Glyph {...iconStroke(20)} />}
    </span>
  );
}
