/*
 * Wraps the real composer in local state, so that it can be typed in, filled and sent without a
 * conversation behind it. Props give the starting values; from then on the composer's callbacks
 * change the state, and the state flows back into it. What was sent or started ends up as text in
 * a hidden `output`, where a test can read it.
 */
import { useState } from 'react';
import type { ComposerAttachment } from '../../../renderer/chat/composer/attachment-files.ts';
import { ChatComposer, type ChatComposerProps } from '../../../renderer/chat/composer/chat-composer.tsx';
import type { ComposerVoice } from '../../../renderer/chat/composer/composer-controls.ts';
import { draftKeepsSelectedSkill, type RoutineItem } from '../../../renderer/chat/composer/mentions.ts';
import { classifyAttachment } from '../../../renderer/chat/messages/attachments.ts';
import type { SkillItem } from '../../../renderer/workspace/chat-records.ts';

/**
 * The three omitted props are objects with callbacks, which the component builds itself. A state
 * names just the selected skill, the selected routine and the voice status instead.
 */
export interface TestComposerState extends Partial<Omit<ChatComposerProps, 'skills' | 'routines' | 'voice'>> {
  skill?: SkillItem;
  routine?: RoutineItem;
  voice?: ComposerVoice['status'];
}

export const SKILLS: readonly SkillItem[] = [
  { id: 's1', title: 'Find', command: '/find', icon: 'search', description: 'Lists every place where the words stand' },
  { id: 's2', title: 'To-dos', command: '/todos', icon: 'list-todo', description: 'Makes a to-do of each line' },
  { id: 's3', title: 'Weekly summary', command: '/summary' },
];

export const ROUTINES: readonly RoutineItem[] = [
  { id: 'r1', title: 'Morning briefing', icon: 'sunrise', description: 'Every day at 08:00' },
  { id: 'r2', title: 'Meeting follow-ups', icon: 'reply' },
];

/** Keeps what is written as a conversation would, and says what was sent. */
export function TestComposer({ skill = undefined, routine = undefined, voice, ...state }: TestComposerState) {
  // `useState` reads its argument on the first render only, so later changes of these props don't
  // reach a mounted composer.
  const [draft, setDraft] = useState(state.draft ?? '');
  const [nextText, setNextText] = useState('');
  const [selectedSkill, selectSkill] = useState<SkillItem | null>(skill ?? null);
  const [selectedRoutine, selectRoutine] = useState<RoutineItem | null>(routine ?? null);
  const [attachments, setAttachments] = useState(state.attachments ?? []);
  const [status, setStatus] = useState(voice ?? 'idle');
  const [sent, setSent] = useState('');
  const onDraftChange = (text: string) => {
    setDraft(text);
    // Checks the new text and not `draft`, which still holds the old one until the next render.
    // Deleting the command from the text thus drops the skill as well.
    if (selectedSkill && !draftKeepsSelectedSkill(text, selectedSkill)) selectSkill(null);
  };
  const onSubmit = () => {
    // With no routine selected the title is undefined, and JSON.stringify leaves the key out:
    // sending "Hi" alone gives {"draft":"Hi","files":[]}.
    setSent(JSON.stringify({ draft, routine: selectedRoutine?.title, files: attachments.map(({ fileName }) => fileName) }));
    setDraft('');
    selectSkill(null);
    selectRoutine(null);
    setAttachments([]);
  };
  const onStart = () => {
    setStatus('recording');
    setSent((last) => `${last}started `);
  };
  // The order of the props decides who wins. `canSend` and `showStop` stand before the spread, so
  // a state can override them, as `being created` does; the draft and the attachments stand after
  // it, so live values replace the starting ones.
  return (
    <>
      <ChatComposer
        canSend
        showStop={false}
        onStop={() => {}}
        {...state}
        draft={draft}
        onDraftChange={onDraftChange}
        nextText={nextText}
        onNextTextChange={setNextText}
        attachments={attachments}
        attachmentsFull={attachments.length >= 9}
        onPickFiles={(files) => setAttachments((last) => [...last, ...files.map(attachmentOf)])}
        onRemoveAttachment={(localId) => setAttachments((last) => last.filter((each) => each.localId !== localId))}
        onSubmit={onSubmit}
        skills={{ items: SKILLS, messageItems: SKILLS, selected: selectedSkill, onSelect: selectSkill, onOpen: () => {} }}
        routines={{ items: ROUTINES, selected: selectedRoutine, onSelect: selectRoutine, onOpen: () => {} }}
        voice={{ status, level: 0.2, onStart, onConfirm: () => setStatus('idle'), onCancel: () => setStatus('idle') }}
      />
      <output hidden>{sent}</output>
    </>
  );
}

/**
 * Nothing is uploaded: a picked file counts as finished at once. The random id lets the same file
 * be picked twice and removed one at a time.
 */
function attachmentOf(file: File): ComposerAttachment {
  const kind = classifyAttachment(file.name, file.type);
  return {
    localId: crypto.randomUUID(),
    fileName: file.name,
    contentType: file.type,
    isImage: kind === 'image',
    isAudio: kind === 'audio',
    status: 'success',
    ...(kind === 'image' && { previewUrl: URL.createObjectURL(file) }),
  };
}
