import { useState } from 'react';
import { classNames } from '../ui/class-names.ts';
import { type IconSize, iconStroke } from '../ui/controls/icon-stroke.ts';
import { ResourceImage } from '../ui/images/resource-image.tsx';
import { resolveSkillIcon, type SkillMark } from './skill-glyphs.ts';
import styles from './skill-icon.module.css';

export interface SkillIconVisualProps {
  skill: SkillMark;
  /** In pixels. */
  size: IconSize;
  className?: string;
  /** "monochrome-artwork" draws the skill's picture in the tint of the badge around it, "glyph" no picture at all. */
  variant?: 'artwork' | 'monochrome-artwork' | 'glyph';
}

/** A skill's picture, or the glyph that suits its name. */
export function SkillIconVisual({ skill, size, className, variant = 'artwork' }: SkillIconVisualProps) {
  const { iconUrl } = skill;
  const [failedUrl, setFailedUrl] = useState<string>();
  // Another address is another chance, also when the first one returns later.
  if (failedUrl !== undefined && failedUrl !== iconUrl) setFailedUrl(undefined);
  if (variant !== 'glyph' && iconUrl && iconUrl !== failedUrl) {
    return (
      <ResourceImage
        url={iconUrl}
        alt=""
        aria-hidden
        draggable={false}
        width={size}
        height={size}
        className={classNames(variant === 'monochrome-artwork' ? styles.monochrome : undefined, className)}
        onLoad={(loaded) => !loaded && setFailedUrl(iconUrl)}
      />
    );
  }
  const Glyph = resolveSkillIcon(skill);
  return <Glyph {...iconStroke(size)} {...(className && { className })} aria-hidden />;
}
