import type { CSSProperties } from 'react';
import { createRoot } from 'react-dom/client';
import type { HomeFeedSnapshot } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { type HomeCalendarCard, presentHomeCalendar, presentHomeCalendarPending } from '../../../renderer/home/calendar/present-day.ts';
import { presentHomeFeed } from '../../../renderer/home/feed/present-home-feed.ts';
import { ForYouFeedPage } from '../../../renderer/home/page/feed-page.tsx';
import type { HomeFeedValue, HomeListeningControlState, HomePageAction, HomePagination } from '../../../renderer/home/records.ts';
import { startI18n } from '../../../renderer/i18n/language.ts';
import { Store, useStore } from '../../../renderer/store.ts';
import { useMotionVariables } from '../../../renderer/ui/motion-variables.ts';
import { days, MORNING } from './day.ts';
import { meetings, newResult, snapshotOf, week } from './items.ts';

/** The home page in any state, which `window.scene` changes. What is done on it is kept in `window.scene.actions`. */

interface Scene extends Pick<HomeFeedValue, 'loading' | 'error' | 'hasNewContent' | 'scrollResetId'> {
  readonly snapshot: HomeFeedSnapshot | null;
  readonly pagination?: HomePagination;
  readonly listening: Partial<HomeListeningControlState>;
  readonly calendar?: HomeCalendarCard;
  /** The hour that the sky shows. */
  readonly hour?: number;
}

const scene = new Store<Scene>({ snapshot: null, loading: true, error: null, hasNewContent: false, scrollResetId: 0, listening: {} });
const change = (changes: Partial<Scene>) => scene.set({ ...scene.getSnapshot(), ...changes });
const actions: HomePageAction[] = [];
Object.assign(window, { scene: { change, actions, meetings, newResult, snapshotOf, week, showDay } });

/** One of the days, or none that has loaded. */
function showDay(name: string, isToday = true): void {
  const day = days()[name];
  const icons = [
    { id: 'googlecalendar', imageUrl: '' },
    { id: 'outlook', imageUrl: 'missing.png' },
  ];
  if (!day) return change({ calendar: presentHomeCalendarPending('2026-05-06', i18n.language, name === 'failed') });
  const calendar = presentHomeCalendar(day, i18n.language, isToday ? MORNING : Date.UTC(2026, 0));
  change({ calendar: calendar.connect ? { ...calendar, connect: { ...calendar.connect, icons } } : calendar });
}

const ROUTINES = new Map([
  ['briefing', { routine_id: 'briefing', name: 'Morning briefing', icon: 'sun' }],
  ['follow-ups', { routine_id: 'follow-ups', name: 'Meeting follow-ups', icon: 'reply' }],
]);

const IDLE: HomeListeningControlState = {
  ...{ phase: 'idle', title: 'Start listening', detail: '', actionTitle: 'Start listening', muted: false, microphoneAvailable: true },
  ...{ muteLabel: 'Mute microphone', stopLabel: 'Stop listening' },
};

function HomePage() {
  useMotionVariables();
  const { pagination, listening, calendar, hour, ...value } = useStore(scene);
  const state = presentHomeFeed(value, { routines: ROUTINES, images: new Map() }, 'Good morning, Mara.', i18n.language, Date.now());
  return (
    <div style={{ height: '100vh', '--workspace-titlebar-height': '48px' } as CSSProperties}>
      <ForYouFeedPage
        state={{ ...state, rail: { ...state.rail, calendar, listening: { ...IDLE, ...listening } } }}
        pagination={pagination}
        sky={hour === undefined ? undefined : { time: new Date(2026, 4, 6, hour) }}
        onAction={(action) => actions.push(action)}
      />
    </div>
  );
}

startI18n();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(<HomePage />);
