/*
 * Holds the named starting points from which the composer page builds its sections. Each entry is
 * a partial set of props, so it names only what differs from an idle, empty composer. Pictures are
 * drawn when the module loads, which therefore needs a document.
 */
import type { ComposerAttachment } from '../../../renderer/chat/composer/attachment-files.ts';
import { ROUTINES, SKILLS, type TestComposerState } from './test-composer.tsx';

/**
 * Returns a data URL, so previews need no image files. Without a 2D context the canvas stays
 * blank, but the URL is still valid.
 */
const picture = (hue: number): string => {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 96;
  const context = canvas.getContext('2d');
  if (context) {
    const ground = context.createLinearGradient(0, 0, 96, 96);
    ground.addColorStop(0, `hsl(${hue} 70% 80%)`);
    ground.addColorStop(1, `hsl(${hue + 60} 60% 40%)`);
    context.fillStyle = ground;
    context.fillRect(0, 0, 96, 96);
  }
  return canvas.toDataURL();
};

/**
 * The status is part of the id, so one name may appear in two states. The length of the name sets
 * the colour: "Room.png" has 8 characters, so its hue runs from 200 to 260. Hues beyond 360 wrap
 * around.
 */
const file = (fileName: string, status: ComposerAttachment['status'] = 'success'): ComposerAttachment => {
  const isImage = fileName.endsWith('.png');
  const isAudio = fileName.endsWith('.mp3');
  return {
    localId: `${fileName}-${status}`,
    fileName,
    contentType: '',
    status,
    isImage,
    isAudio,
    ...(isImage && { previewUrl: picture(fileName.length * 25) }),
  };
};

const [, todos] = SKILLS;
const [briefing] = ROUTINES;
const PARAGRAPH = 'The budget for the workshop in Lisbon still lacks the train for the three who come from Porto on Friday. ';

/**
 * The keys serve as headings, as labels and as values of the address parameter. `nine files` holds
 * exactly the number at which the test composer reports its attachments as full.
 */
export const STATES: Readonly<Record<string, TestComposerState>> = {
  empty: {},
  'one line': { draft: 'What did we settle with Lisbon?' },
  'two lines': { draft: PARAGRAPH },
  'ten lines': { draft: PARAGRAPH.repeat(9) },
  'nine files': {
    attachments: [
      ...['Room.png', 'Whiteboard.png', 'Agenda.png', 'Budget draft.xlsx', 'Notes of a very long meeting with many people.txt'].map(
        (name) => file(name),
      ),
      file('Plan.png', 'uploading'),
      file('Contract.pdf', 'uploading'),
      file('Interview.mp3', 'error'),
      file('Old plan.docx', 'error'),
    ],
  },
  chips: {
    draft: '/todos Send Ana the figures\nBook the room',
    ...(todos && { skill: todos }),
    ...(briefing && { routine: briefing }),
    annotationCount: 2,
    onRemoveAnnotations: () => {},
    pageReference: { title: 'Design review with Lisbon', kind: 'timeline', refer: { quoted_text: 'Design review with Lisbon' } },
    onRemovePageReference: () => {},
  },
  'skill menu': { draft: '/' },
  'routine menu': { draft: 'When does @m' },
  dictation: { draft: 'Tell Ana that', voice: 'recording' },
  'end of dictation': { draft: 'Tell Ana that the figures', voice: 'stopping' },
  'answer running': { showStop: true },
  listening: { listening: { kind: 'stop' } },
  'being created': { busy: true, canSend: false, draft: 'Call Anna' },
};
