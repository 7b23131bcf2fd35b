import { type CSSProperties, useId } from 'react';
import { personAvatarTone } from '../ui/avatars/identity.ts';
import styles from './skill-avatar.module.css';
import type { SkillMark } from './skill-glyphs.ts';
import { SkillIconVisual } from './skill-icon.tsx';

export interface SkillAvatarProps {
  skill: SkillMark;
  /** In pixels. */
  size?: number;
}

/** The mark by which a skill is known: its glyph on a hue of its own, or its picture in one colour. */
export function SkillAvatar({ skill, size = 36 }: SkillAvatarProps) {
  const tint = useId().replaceAll(':', '');
  const { accent } = personAvatarTone(skill.icon || skill.title || '');
  return (
    <span
      className={styles.avatar}
      style={{ '--skill-hue': accent, '--skill-avatar-tint': `url(#${tint})`, width: size, height: size } as CSSProperties}
    >
      <svg width={0} height={0} aria-hidden>
        {/* Keeps the picture's shape and floods it with the colour. */}
        <filter id={tint} colorInterpolationFilters="sRGB">
          <feFlood floodColor="var(--zelu-color-blue-500)" result="color" />
          <feComposite in="color" in2="SourceAlpha" operator="in" />
        </filter>
      </svg>
      <SkillIconVisual skill={skill} size={20} variant="monochrome-artwork" />
    </span>
  );
}
