import { createRoot } from 'react-dom/client';
import { sleep } from '../../../common/time.ts';
import { startI18n } from '../../../renderer/i18n/language.ts';
import { ListeningPageView } from '../../../renderer/listening/page/page-view.tsx';
import { ListeningRoutineList } from '../../../renderer/listening/routines/routine-list-panel.tsx';
import { Store, useStore } from '../../../renderer/store.ts';
import { ListeningFocusTimeline } from '../../../renderer/timeline/focus-timeline.tsx';
import type { RoutineRoster } from '../../../renderer/timeline/routine-roster.ts';
import type { TimelineVM } from '../../../renderer/timeline/use-listening-timeline.ts';
import { useMotionVariables } from '../../../renderer/ui/motion-variables.ts';
import { ASKING, FULL, MAKING_RECAP, message, QUESTIONS, WITHDRAWN, WRITING } from './rows.ts';

/** The column of the listening page in any state, which `window.scene` changes. */

export interface Scene {
  readonly timeline: Partial<TimelineVM>;
  readonly live: boolean;
  readonly roster: Partial<RoutineRoster>;
  readonly listOpen: boolean;
  readonly weakNetwork: boolean;
}

const NOTHING: TimelineVM = { status: 'ready', rows: [], listeningId: '1', olderBeforeSeq: 0, loadingOlder: false, canLoadOlder: false };

const ROUTINES = [
  { id: 'r1', name: 'Meeting follow-ups', icon: 'reply', iconUrl: '', status: 'active' },
  { id: 'r2', name: 'Question keeper', icon: 'circle-help', iconUrl: '', status: 'active' },
];

const scene = new Store<Scene>({ timeline: {}, live: true, roster: {}, listOpen: false, weakNetwork: false });
const change = (changes: Partial<Scene>) => scene.set({ ...scene.getSnapshot(), ...changes });

/** A long session: `?rows=…` gives it so many rows. */
const many = Number(new URLSearchParams(location.search).get('rows'));
const row = (index: number) => message(index, QUESTIONS, `Question ${index}: ${'and what else was said about it '.repeat(index % 6)}`);
if (many > 0) change({ timeline: { rows: Array.from({ length: many }, (_, index) => row(index)) } });

async function addRows({ batches, everyMs }: { batches: number; everyMs: number }): Promise<void> {
  for (let batch = 0; batch < batches; batch++) {
    const { rows = [] } = scene.getSnapshot().timeline;
    change({ timeline: { rows: [...rows, row(rows.length)] } });
    await sleep(everyMs);
  }
}

Object.assign(window, { scene: { change, addRows, rows: { FULL, WRITING, ASKING, WITHDRAWN, MAKING_RECAP }, ROUTINES } });

const nothing = () => {};
const answerReply = (reference: object) => Object.assign(window, { reply: reference });
const openSidekick = async () => {};

const SECTIONS = [
  {
    category: 'listening' as const,
    rows: ROUTINES.map((routine, index) => ({
      routine,
      category: 'listening' as const,
      tagline: ['What you promised, and to whom', 'Questions that nobody has answered'][index] ?? '',
      unreadCount: index,
      hasUnread: index > 0,
      latestOutput: { runId: '1', outputId: '1', title: '', createdAt: Date.now() / 1000 - 100 },
    })),
  },
  {
    category: 'paused' as const,
    rows: [
      {
        routine: { id: 'r3', name: 'Reading list', icon: 'book-open', iconUrl: '', status: 'paused' },
        category: 'paused' as const,
        tagline: 'Collects articles that people recommend',
        unreadCount: 0,
        hasUnread: false,
      },
    ],
  },
];

function TimelinePage() {
  useMotionVariables();
  const { timeline, live, roster, listOpen, weakNetwork } = useStore(scene);
  const list = { status: 'ready' as const, sections: SECTIONS, onRetry: nothing, onToggleRoutineStatus: nothing };
  return (
    <div style={{ height: '100vh' }}>
      <ListeningPageView
        open
        weakNetwork={weakNetwork}
        phase="recording"
        statusLabel=""
        timeline={
          <ListeningFocusTimeline
            timeline={{ ...NOTHING, ...timeline }}
            ownerChatId={7}
            live={live}
            routines={{
              routines: ROUTINES,
              paused: false,
              onToggleRoutineChat: nothing,
              onToggleRoutineList: () => change({ listOpen: !listOpen }),
              onCloseDockPanel: () => change({ listOpen: false }),
              onOpenRoutinesPage: () => change({ listOpen: true }),
              ...roster,
            }}
            dockPanel={listOpen ? { kind: 'list', content: <ListeningRoutineList list={list} onOpenRoutine={nothing} /> } : undefined}
            onRetry={nothing}
            onLoadOlder={nothing}
            onReply={answerReply}
            onOpenSidekick={openSidekick}
          />
        }
        actionBar={<div style={{ height: 108 }} />}
        outputs={{ ref: null, open: false, disabled: false, onToggle: () => {} }}
        outputsPanel={null}
        askOpen={false}
        askAvailable
        askUnread={false}
        askSurface={null}
        onAskOpenChange={nothing}
        onDismiss={nothing}
      />
    </div>
  );
}

startI18n();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(<TimelinePage />);
