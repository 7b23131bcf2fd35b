import AudioLines from 'lucide-react/icons/audio-lines';
import Check from 'lucide-react/icons/check';
import Lightbulb from 'lucide-react/icons/lightbulb';
import type { ReactNode } from 'react';
import type { RoutineGlyph } from '../../routines/routine-glyphs.ts';
import { HueGlyph, SidekickIcon } from '../../routines/sidekick-icon.tsx';
import type { IconSize } from '../../ui/controls/icon-stroke.ts';
import { ZeluLogo } from '../../ui/zelu-logo.tsx';
import type { HomeAvatar } from '../records.ts';
import styles from './feed-avatar.module.css';

/** The pictures at the left of the feed, by which the eye tells its rows apart. */

const SYMBOLS: Readonly<Record<Exclude<Extract<HomeAvatar, { kind: 'symbol' }>['symbol'], 'brand'>, RoutineGlyph>> = {
  listeningRecap: { icon: AudioLines, color: 'cyan' },
  insight: { icon: Lightbulb, color: 'amber' },
  task: { icon: Check, color: 'emerald' },
};

const SMALLEST_WITH_OUTLINE = 32;

export function FeedAvatar({ avatar, size = 40 }: { avatar: HomeAvatar; size?: number }) {
  const isLarge = size >= SMALLEST_WITH_OUTLINE;
  const hasOutline = isLarge && avatar.kind !== 'calendar';
  return (
    <span
      aria-hidden
      className={styles.avatar}
      data-kind={avatar.kind}
      data-outlined={hasOutline || undefined}
      style={{ width: size, height: size }}
    >
      {face(avatar, size, isLarge ? 16 : 12)}
    </span>
  );
}

function face(avatar: HomeAvatar, size: number, glyphSize: IconSize): ReactNode {
  switch (avatar.kind) {
    case 'calendar':
      return (
        <>
          <span className={styles.weekday}>{avatar.weekday}</span>
          <span className={styles.day}>{avatar.day}</span>
        </>
      );
    case 'routine':
      return <SidekickIcon icon={avatar.icon ?? ''} iconUrl={avatar.imageUrl} size={size} glyphSize={glyphSize} />;
    case 'symbol':
      return avatar.symbol === 'brand' ? (
        <ZeluLogo className={styles.brand} aria-hidden />
      ) : (
        <HueGlyph {...SYMBOLS[avatar.symbol]} size={20} />
      );
  }
}
