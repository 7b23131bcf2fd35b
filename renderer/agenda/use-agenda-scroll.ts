import { type RefObject, useEffect, useRef } from 'react';
import { useScreenActive } from '../ui/transitions/screen-stack.tsx';
import type { AgendaDayModel, AgendaEvent, MappedRecap } from './agenda-day.ts';

/** Keeps the list of a day where it matters: at the present, or at a recap that has just changed. */

type Statuses = ReadonlyMap<string, MappedRecap['status']>;

const statusesOf = ({ events }: AgendaDayModel): Statuses =>
  new Map(events.flatMap(({ recaps }) => recaps.map(({ id, status }) => [id, status] as const)));

/** Of the events with news, the one that ends last. At first, only what is still being written counts as such. */
export function updatedEvent(events: readonly AgendaEvent[], before: Statuses | undefined): AgendaEvent | undefined {
  const hasNews = ({ recaps }: AgendaEvent) =>
    recaps.some(({ id, status }) => (before ? before.get(id) !== status : status === 'processing'));
  return events
    .filter(hasNews)
    .reduce<AgendaEvent | undefined>((last, each) => (last && last.endsAt > each.endsAt ? last : each), undefined);
}

interface AgendaScrollOptions {
  readonly list: RefObject<HTMLElement | null>;
  readonly day: AgendaDayModel;
  readonly isToday: boolean;
  /** Nothing is there to move to yet. */
  readonly isPending: boolean;
  readonly onMoved: () => void;
}

export function useAgendaScroll({ list, day, isToday, isPending, onMoved }: AgendaScrollOptions) {
  const isActive = useScreenActive();
  const placed = useRef<{ readonly date: string; readonly statuses: Statuses }>(undefined);
  const own = useRef({ top: 0, hasScrolled: false });

  // biome-ignore lint/correctness/useExhaustiveDependencies: each time that the page comes to the front, the list is placed anew
  useEffect(() => {
    placed.current = undefined;
    own.current.hasScrolled = false;
  }, [isActive]);

  useEffect(() => {
    const element = list.current;
    if (!isActive || isPending || !element) return;
    const before = placed.current?.date === day.date ? placed.current.statuses : undefined;
    const updated = updatedEvent(day.events, before);
    placed.current = { date: day.date, statuses: statusesOf(day) };
    if (!before) own.current.hasScrolled = false;
    else if (own.current.hasScrolled || !isToday || !updated) return;

    const rows = [...element.querySelectorAll<HTMLElement>('[data-calendar-event-id]')];
    const row = updated && rows.find(({ dataset }) => dataset.calendarEventId === updated.id);
    const target = isToday ? (row ?? element.querySelector<HTMLElement>('[data-calendar-now-line]') ?? rows.at(-1)) : undefined;
    const [visible, wanted] = [element.getBoundingClientRect(), target?.getBoundingClientRect()];
    if (before && wanted && wanted.top >= visible.top && wanted.bottom <= visible.bottom) return;
    const space = wanted ? Math.max(0, (visible.height - wanted.height) / 2) : 0;
    element.scrollTop = wanted ? Math.max(0, wanted.top - visible.top + element.scrollTop - space) : 0;
    own.current.top = element.scrollTop;
    onMoved();
  });

  return {
    /** For each scrolling of the list. */
    noteScroll() {
      if (Math.abs((list.current?.scrollTop ?? 0) - own.current.top) > 1) own.current.hasScrolled = true;
    },
    /** Has the next drawing place the list anew. */
    reset() {
      placed.current = undefined;
    },
  };
}
