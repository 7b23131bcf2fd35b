import { type KeyboardEvent, type RefObject, useEffect, useState } from 'react';
import type { SkillItem } from '../../workspace/chat-records.ts';
import type { ComposerRoutines, ComposerSkills } from './composer-controls.ts';
import { filterComposerRoutines, filterComposerSkills, type RoutineItem, routineQueryFromDraft, slashQueryFromDraft } from './mentions.ts';
import { REFERENCE_MENU_ATTRIBUTE } from './reference-menu.tsx';

export interface ReferenceMenuOptions {
  draft: string;
  /** What the field shows of the draft. */
  text: string;
  skills: ComposerSkills | undefined;
  routines: ComposerRoutines | undefined;
  field: RefObject<HTMLTextAreaElement | null>;
  onDraftChange: (draft: string) => void;
  /** Writes what the field shows. */
  writeText: (text: string) => void;
}

type Offer =
  | { readonly kind: 'skill'; readonly query: string; readonly items: readonly SkillItem[] }
  | { readonly kind: 'routine'; readonly query: string; readonly items: readonly RoutineItem[]; readonly start: number };

/** What can be chosen for the text that was just typed. */
export function referenceOffer({ draft, text, skills, routines }: Pick<ReferenceMenuOptions, 'draft' | 'text' | 'skills' | 'routines'>) {
  const slashQuery = slashQueryFromDraft(draft);
  const routineQuery = routineQueryFromDraft(text);
  const offer: Offer | undefined =
    skills && slashQuery !== undefined
      ? { kind: 'skill', query: slashQuery, items: filterComposerSkills(skills.items, slashQuery) }
      : routines && routineQuery && { kind: 'routine', ...routineQuery, items: filterComposerRoutines(routines.items, routineQuery.query) };
  return offer && offer.items.length > 0 ? offer : undefined;
}

/** The menu that "/" and "@" open, and the keys that it takes from the field. */
export function useReferenceMenu(options: ReferenceMenuOptions) {
  const { draft, text, skills, routines, field, onDraftChange, writeText } = options;
  const [dismissedDraft, setDismissedDraft] = useState<string>();
  if (dismissedDraft !== undefined && dismissedDraft !== draft) setDismissedDraft(undefined);
  const [highlight, setHighlight] = useState({ query: '', index: 0 });

  const offer = dismissedDraft === draft ? undefined : referenceOffer(options);
  const isOpen = offer !== undefined;
  const query = offer && `${offer.kind}:${offer.query}`;
  const highlightIndex = offer && highlight.query === query ? Math.min(highlight.index, offer.items.length - 1) : 0;
  const onHighlight = (index: number) => query !== undefined && setHighlight({ query, index });

  useEffect(() => {
    if (!isOpen) return;
    const onPress = ({ target }: PointerEvent) => {
      const isOwn = target === field.current || (target instanceof Element && target.closest(`[${REFERENCE_MENU_ATTRIBUTE}]`) !== null);
      if (!isOwn) setDismissedDraft(draft);
    };
    document.addEventListener('pointerdown', onPress, { capture: true });
    return () => document.removeEventListener('pointerdown', onPress, { capture: true });
  }, [isOpen, draft, field]);

  const pick = (index: number) => {
    if (offer?.kind === 'skill') {
      const skill = offer.items[index];
      if (!skill) return;
      onDraftChange(`${skill.command} `);
      skills?.onSelect(skill);
    } else if (offer) {
      const routine = offer.items[index];
      if (!routine) return;
      writeText(text.slice(0, offer.start));
      routines?.onSelect(routine);
    }
    field.current?.focus({ preventScroll: true });
  };

  /** Answers whether the menu took the key. */
  const onKeyDown = ({ key, shiftKey }: KeyboardEvent): boolean => {
    if (!offer) return false;
    const { length } = offer.items;
    if (key === 'ArrowDown') onHighlight((highlightIndex + 1) % length);
    else if (key === 'ArrowUp') onHighlight((highlightIndex - 1 + length) % length);
    else if (key === 'Escape') setDismissedDraft(draft);
    else if ((key === 'Enter' || key === 'Tab') && !shiftKey) pick(highlightIndex);
    else return false;
    return true;
  };

  return { menu: offer && { kind: offer.kind, items: offer.items, highlightIndex, onHighlight, onPick: pick }, onKeyDown };
}
