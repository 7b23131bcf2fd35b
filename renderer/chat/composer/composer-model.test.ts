// @vitest-environment jsdom

import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PendingDraft } from '../../workspace/ask-zelu.ts';
import { createSentMessage } from '../messages/message.ts';
import type { ChatControls } from '../runtime/chat-controls.ts';
import type { DocumentAnnotation } from './annotations.ts';
import { ChatComposerModel, type ComposerOptions } from './composer-model.ts';

const send = vi.fn();
const idle = { messages: [], status: 'idle', hydrated: true } as unknown as ChatControls['state'];
const controls = (others: Partial<ChatControls> = {}) =>
  ({
    selectedChatId: 7,
    state: idle,
    attachments: [],
    canSend: true,
    creatingSession: false,
    submittingMessage: false,
    send,
    ...others,
  }) as ChatControls;

const options = (others: Partial<ComposerOptions> = {}): ComposerOptions => ({
  accountId: 'ada',
  persistDraft: false,
  chat: controls(),
  sidekickFallbackLabel: 'Routine',
  skillFallbackLabel: 'Skill',
  annotationFallbackMessage: (name) => `Revise ${name}`,
  ...others,
});

let model: ChatComposerModel;
const content = () => model.value.getSnapshot();
const configure = (others: Partial<ComposerOptions>) => {
  model.configure(options(others));
  model.reconcileHomeSend();
  model.flushAutoSend();
  model.applyPendingDraft();
};

beforeEach(() => {
  localStorage.clear();
  send.mockReset();
  model = new ChatComposerModel(options());
});

it('empties itself when its message is accepted, unless the user went on', () => {
  content().setDraft('Hello');
  content().submit();
  content().setDraft('Hello you');
  send.mock.lastCall?.[2]();
  expect(content().draft).toBe('Hello you');
  content().submit();
  send.mock.lastCall?.[2]();
  expect(content().draft).toBe('');
  expect(send.mock.calls.map(([text]) => text)).toEqual(['Hello', 'Hello you']);
});

it('sends nothing without content, and no answer to an entry of another chat', () => {
  content().setDraft('  ');
  content().submit();
  content().stageTimelineReply({ title: 'Entry', refer: {}, kind: 'timeline', chatId: 8 });
  content().submit();
  expect(send).not.toHaveBeenCalled();
  content().selectRoutine({ id: 'r', title: 'Brief' });
  content().submit();
  expect(send.mock.lastCall?.slice(0, 2)).toEqual([
    '',
    { refer: { routine_ids: ['r'], quoted_text: 'Brief', view: { page: 'sidekick_detail', snapshot: { sidekick_id: 'r' } } } },
  ]);
});

const annotation = (id: string, resourceId: string, comment = ''): DocumentAnnotation => ({
  ...{ id, resourceId, resourceName: `"${resourceId}"`, fieldPath: 'body', selectedText: `text ${id}`, comment },
  ...{ occurrenceIndex: 0, renderedOccurrenceIndex: 0, contextBefore: '', contextAfter: 'é\n' },
});

it('tells the assistant what was marked in which document', () => {
  for (const each of [annotation('1', 'R1', ' short '), annotation('2', 'R2'), annotation('3', 'R1')]) content().addAnnotation(each);
  content().submit();
  const [text, sent] = send.mock.lastCall ?? [];
  expect(text).toBe('short');
  expect(sent.refer).toMatchObject({
    resource_ids: ['R1', 'R2'],
    editor: { quick_action: 'annotate', selection: { annotations: [{ index: 1 }, { index: 2 }, { index: 3 }] } },
  });
  expect(sent.hiddenText.split('\n\n').slice(1, -1)).toEqual([
    `<document-annotations resource_id="R1" name="\\"R1\\"">
1. Selected text (occurrence 1): "text 1"
   Context before: ""
   Context after: "é\\n"
   Comment: "short"
3. Selected text (occurrence 1): "text 3"
   Context before: ""
   Context after: "é\\n"
   Comment: (none — revise this passage as the message asks)
</document-annotations>`,
    `<document-annotations resource_id="R2" name="\\"R2\\"">
2. Selected text (occurrence 1): "text 2"
   Context before: ""
   Context after: "é\\n"
   Comment: (none — revise this passage as the message asks)
</document-annotations>`,
  ]);
});

describe('a draft from elsewhere', () => {
  const pendingDraft: PendingDraft = { nonce: 1, text: 'Go', refer: { skill_edit_id: 's' }, sendImmediately: true };

  it('is sent once, as soon as the chat can take it', () => {
    const attachments = [{}] as never;
    configure({ pendingDraft, chat: controls({ attachments }) });
    expect(content()).toMatchObject({ draft: 'Go', pageReference: { title: 'Skill', kind: 'skill', quoteTitle: true }, focusNonce: 1 });
    configure({ pendingDraft, chat: controls({ attachments }) });
    expect(send).not.toHaveBeenCalled();
    for (const _ of [1, 2]) configure({ pendingDraft });
    expect(send).toHaveBeenCalledOnce();
  });

  it('never reaches another account', () => {
    model.configure(options({ accountId: 'grace', pendingDraft }));
    model.resetAccount();
    model.applyPendingDraft();
    expect(content().draft).toBe('');
  });
});

describe('a message about something of the home page', () => {
  const reference = { title: 'Recap', refer: { home_content: { kind: 'recap' as const } } };
  const streaming = { ...idle, status: 'streaming' as const };

  beforeEach(() => {
    model.stageHomeReference(reference);
    content().setDraft('Why?');
    content().submit();
    expect(content()).toMatchObject({ draft: '', pageReference: { title: 'Recap' } });
  });

  it('returns to the composer when the chat declines it', () => {
    configure({});
    expect(content()).toMatchObject({ draft: 'Why?', pageReference: { title: 'Recap' } });
  });

  it('returns when it fails, also with its bubble still in sight', () => {
    configure({ chat: controls({ state: streaming }) });
    expect(content().draft).toBe('');
    const bubble = { ...createSentMessage({ text: 'Why?', optimisticAttachments: [] }), pending: false };
    configure({ chat: controls({ state: { ...idle, status: 'error', messages: [bubble] } }) });
    expect(content().draft).toBe('Why?');
  });

  it('lets go of its subject once it has arrived', () => {
    const stored = { ...createSentMessage({ text: 'Why? ', optimisticAttachments: [] }), key: '9', msgId: '9', pending: false };
    configure({ chat: controls({ state: { ...streaming, messages: [stored] } }) });
    expect(content()).toMatchObject({ draft: '', pageReference: null });
  });
});

it('puts the command of a skill before what the user has begun to write', () => {
  const selectedSkill = { id: 's', title: 'Find', command: '/find' };
  const use = (nonce: number, text: string) => configure({ pendingDraft: { nonce, text, selectedSkill } });
  use(1, '/find ');
  expect(content()).toMatchObject({ draft: '/find ', selectedSkill });
  content().setDraft('The trams of Lisbon');
  use(2, '/find ');
  expect(content()).toMatchObject({ draft: '/find The trams of Lisbon', selectedSkill });
  use(3, '/find hotel');
  expect(content().draft).toBe('/find hotel');
});

it('replaces a subject only while it is still there', () => {
  const reference = { title: 'A', refer: {} };
  model.stageHomeReference(reference);
  expect(model.replacePageReference(reference, reference)).toBe(false);
  const current = content().pageReference;
  expect(current && model.replacePageReference(current, { title: 'B', refer: {} })).toBe(true);
});
