import { useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { SkillIconVisual } from '../../skills/skill-icon.tsx';
import type { SkillItem } from '../../workspace/chat-records.ts';
import { keepFocus } from './composer-actions.tsx';
import type { RoutineItem } from './mentions.ts';
import styles from './reference-menu.module.css';

/** Marks the menu, so that a press in it isn't one beside it. */
export const REFERENCE_MENU_ATTRIBUTE = 'data-composer-reference-menu';

export interface ComposerReferenceMenuProps {
  id: string;
  kind: 'skill' | 'routine';
  items: readonly (SkillItem | RoutineItem)[];
  highlightIndex: number;
  onHighlight: (index: number) => void;
  onPick: (index: number) => void;
}

export const referenceOptionId = (menuId: string, index: number) => `${menuId}-${index}`;

/** The skills or routines that can be added to the message. The focus stays in the text field. */
export function ComposerReferenceMenu({ id, kind, items, highlightIndex, onHighlight, onPick }: ComposerReferenceMenuProps) {
  const { t } = useTranslation();
  const highlighted = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another row is highlighted
  useLayoutEffect(() => {
    highlighted.current?.scrollIntoView?.({ block: 'nearest' });
  }, [highlightIndex]);
  const title = t(kind === 'routine' ? 'navigation.primary.sidekick.label' : 'chat.skills.title');
  return (
    <div
      className={styles.menu}
      data-surface
      {...{ [REFERENCE_MENU_ATTRIBUTE]: kind }}
      data-composer-slash-menu={kind === 'skill' || undefined}
      {...keepFocus}
    >
      <div id={id} role="listbox" aria-label={title} className={styles.list}>
        <div className={styles.header} aria-hidden>
          {title}
        </div>
        {items.map((item, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the text field takes the keys
          <div
            key={item.id}
            id={referenceOptionId(id, index)}
            ref={index === highlightIndex ? highlighted : undefined}
            role="option"
            aria-selected={index === highlightIndex}
            className={styles.option}
            onPointerMove={() => onHighlight(index)}
            onClick={() => onPick(index)}
          >
            <span className={styles.mark}>
              {kind === 'routine' ? (
                <SidekickIcon icon={item.icon ?? ''} {...(item.iconUrl && { iconUrl: item.iconUrl })} size={18} />
              ) : (
                <SkillIconVisual skill={item} size={14} variant="monochrome-artwork" />
              )}
            </span>
            <span className={styles.title}>{item.title}</span>
            {item.description && <span className={styles.description}>{item.description}</span>}
          </div>
        ))}
      </div>
    </div>
  );
}
