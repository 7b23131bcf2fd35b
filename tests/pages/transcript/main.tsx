import { createRoot } from 'react-dom/client';
import type { TranscriptDrafts } from '../../../common/listening.ts';
import { sleep } from '../../../common/time.ts';
import { startI18n } from '../../../renderer/i18n/language.ts';
import type { PageLoad, RecapTranscript } from '../../../renderer/recaps/recap-state.ts';
import { Store, useStore } from '../../../renderer/store.ts';
import { ListeningTranscriptPill } from '../../../renderer/transcript/transcript-pill.tsx';
import type { RecapTranscriptRow } from '../../../renderer/transcript/transcript-rows.ts';
import { useMotionVariables } from '../../../renderer/ui/motion-variables.ts';
import './transcript.css';

/** The live words with a transcript as long as one likes, which a test changes through `window.scene`. */

export interface Scene {
  readonly open: boolean;
  /** The transcript's first paragraph that is loaded, and how many there are. */
  readonly first: number;
  readonly total: number;
  readonly transcript: Partial<RecapTranscript>;
  readonly words: TranscriptDrafts;
  /** Older paragraphs can't be loaded. */
  readonly isOffline: boolean;
}

const WORDS = 'we looked at the budget again and most people think that the workshop needs another room before summer begins'.split(' ');

/** Paragraphs of one to six lines. */
const paragraph = (index: number): RecapTranscriptRow => ({
  key: `p${index}`,
  text: `${index}: ${Array.from({ length: 4 + ((index * 37) % 71) }, (_, word) => WORDS[(index + word) % WORDS.length]).join(' ')}`,
  timeLabel: `3:${String(Math.floor(index / 20) % 60).padStart(2, '0')} pm`,
  side: index % 3 ? 'remote' : 'local',
  speakerIndex: 0,
  speakerLabel: 'Speaker',
  canAssign: false,
});

const scene = new Store<Scene>({ open: true, first: 0, total: 40, transcript: {}, words: { primary: '', system: null }, isOffline: false });
const change = (changes: Partial<Scene>) => scene.set({ ...scene.getSnapshot(), ...changes });
Object.assign(window, { scene: { change } });

let known: { from: Scene; segments: RecapTranscriptRow[] } | undefined;
/** The same list while nothing about it changes, as the page gets it from its store. */
function segmentsOf(from: Scene): RecapTranscriptRow[] {
  if (known?.from.first !== from.first || known.from.total !== from.total)
    known = { from, segments: Array.from({ length: from.total - from.first }, (_, index) => paragraph(from.first + index)) };
  return known.segments;
}

async function loadOlder(): Promise<PageLoad> {
  await sleep(50);
  const { first, isOffline } = scene.getSnapshot();
  if (isOffline) return { status: 'failed' };
  change({ first: Math.max(0, first - 100) });
  return { status: 'loaded', addedRows: 100 };
}
const retry = () => change({ transcript: { status: 'ready' } });

function TranscriptPage() {
  useMotionVariables();
  const shown = useStore(scene);
  const { open, first, total, transcript, words } = shown;
  return (
    <div className="column">
      <ListeningTranscriptPill
        open={open}
        onOpenChange={(next) => change({ open: next })}
        transcript={{
          status: 'ready',
          segments: segmentsOf(shown),
          total,
          hasMore: first > 0,
          loadingMore: false,
          live: true,
          ...transcript,
        }}
        live
        liveTranscript={words}
        idleLabel="Listening for speech…"
        captureOff={false}
        onLoadOlder={loadOlder}
        onRetry={retry}
      />
    </div>
  );
}

startI18n();
window.zelu?.window?.setEntryWindowSize(null).catch(() => {});
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(<TranscriptPage />);
