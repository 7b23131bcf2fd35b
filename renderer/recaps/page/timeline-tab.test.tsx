// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import type { TimelineRow } from '../../timeline/timeline-rows.ts';
import { RecapTimeline } from './timeline-tab.tsx';

startI18n();
afterEach(cleanup);

const message = (seq: number): TimelineRow => ({
  ...{ seq, id: `${seq}`, createdAt: seq, objectType: '', objectId: '', actorType: 'sidekick', actorId: 'r', iconUrl: '', title: '' },
  source: { kind: 'sidekick', label: 'Question keeper', sidekickId: 'r' },
  ...{ kind: 'listening_message', text: `Row ${seq}`, status: '', statusLine: '', cards: [], outputId: 'o' },
});

it('begins at the named row, once all rows are there', () => {
  const shown: (string | null)[] = [];
  Element.prototype.scrollIntoView = function () {
    shown.push(this.getAttribute('data-timeline-seq'));
  };
  const location = { seq: 2, onSettled: vi.fn() };
  const draw = (seqs: number[], loadingOlder: boolean) => (
    <RecapTimeline
      timeline={{ status: 'ready', rows: seqs.map(message), listeningId: '', olderBeforeSeq: 0, loadingOlder, canLoadOlder: false }}
      end={null}
      ownerChatId={7}
      onRetry={() => {}}
      onLoadOlder={() => {}}
      location={location}
    />
  );
  const { rerender } = render(draw([3, 4], true));
  expect(location.onSettled).not.toHaveBeenCalled();
  rerender(draw([1, 2, 3, 4], false));
  expect(shown).toEqual(['2']);
  expect(location.onSettled).toHaveBeenCalledOnce();
});
