import type { HomeMeetingPhase, HomePreviewGroup, HomeRecapReference, HomeRecording } from '../../common/home-feed.ts';
import { askingAddress } from '../chat/messages.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import { headingOf } from '../recaps/text.ts';
import { foundIn } from './heard.ts';
import type { HomeEntry, HomeSource, HomeSources } from './source.ts';

/** What came out of each session. Where nobody spoke, that is nothing. */

const PHASES: Readonly<Record<Recap['status'], HomeMeetingPhase>> = {
  processing: 'recap_processing',
  ready: 'recap_ready',
  failed: 'recap_failed',
};

const recordingOf = ({ listening, chat }: Recap): HomeRecording => ({
  ...{ namespace: 'listening', listening_id: String(listening), listening_chat_id: chat },
});

export const referenceOf = (recap: Recap): HomeRecapReference => ({
  ...{ kind: 'recap', recording: recordingOf(recap), recap_id: recap.id, display_revision: recap.content_version },
});

/** The summary, and each question that stayed open as something to ask the assistant. */
function previewOf({ summary, next_steps }: Recap): HomePreviewGroup[] {
  const lines = markdownLines(summary).map(({ text }) => text);
  const items = next_steps.map((text) => ({ label: text, action: askingAddress(text) }));
  return [
    ...(lines.length > 0 ? [{ kind: 'summary', text: lines.join('\n') }] : []),
    ...(items.length > 0 ? [{ kind: 'next_steps', heading: headingOf('open'), items }] : []),
  ];
}

function toEntry(recap: Recap, sources: HomeSources): HomeEntry {
  const { chats, recaps } = sources;
  const { key: id, account, chat, status, started_at, end_at } = recap;
  const reference = referenceOf(recap);
  return {
    ...{ id, time: end_at },
    show: () => ({
      shown: {
        // A recap that isn't written yet has the name of its session.
        ...{ kind: 'listening', title: titleOf({ title: recap.title || (chats.find(account, chat)?.title ?? '') }) },
        ...{ phase: PHASES[status], starts_at: null, ends_at: null, covered_from: started_at, covered_to: end_at },
        ...{ participant_labels: [], participant_count: 0, recording: reference.recording, recap: reference },
        ...{
          preview: status === 'ready' ? previewOf(recap) : [],
          routine_outputs: foundIn(recap.listening, sources),
          more_count: 0,
          more_target: null,
        },
        ...{ detail: reference, chat: status === 'ready' ? { kind: 'recap', recap: reference } : null },
        commands: status === 'failed' ? [{ kind: 'retry_recap', recording: reference.recording, recap_id: recap.id }] : [],
      },
      marks: status === 'ready' ? { read_state: recap.is_read ? 'read' : 'unread' } : {},
    }),
    markRead: () => recaps.markRead(account, chat, [recap.id]),
  };
}

export const endedSessions: HomeSource = {
  name: 'recap',
  list: ({ account, routine }, after, limit, sources) =>
    routine === undefined ? sources.recaps.ofSessions(account, after, limit).map((recap) => toEntry(recap, sources)) : [],
  find: (account, id, sources) => {
    const recap = sources.recaps.findByKey(account, Number(id));
    return recap && recap.id === '' && recap.content_state !== 'no_signal' && recap.end_at > 0 ? toEntry(recap, sources) : undefined;
  },
};
