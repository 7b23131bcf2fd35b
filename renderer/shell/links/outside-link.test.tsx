// @vitest-environment jsdom
import { render } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { zeluAgentSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { type ConfirmRequest, cancelAlert, dismissActiveAlert, getActiveAlert } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { mayFollowOutsideLink } from './outside-link.tsx';

const routines = vi.hoisted(() => ({ sidekickListData: vi.fn(async () => ({ sidekicks: [{ id: 'r1', name: 'Morning brief' }] })) }));
vi.mock('../../routines/routine-data.ts', () => routines);

beforeAll(startI18n);
beforeEach(() => {
  vi.spyOn(zeluAgentSdk.chat, 'detail').mockImplementation((async ({ chat_id }: { chat_id: number }) => {
    if (chat_id > 7) throw new Error('no such chat');
    return { chat_id, chat_type: 'main_chat', title: `Chat ${chat_id}` };
  }) as never);
});
afterEach(() => vi.restoreAllMocks());

const isCurrent = () => true;

/** The question that a link brings, as the user reads it, and the answer to "Cancel". */
async function ask(link: string): Promise<{ words: string; tone: ConfirmRequest['tone'] }> {
  const answer = mayFollowOutsideLink(link, () => 5, isCurrent);
  const question = (await vi.waitUntil(getActiveAlert)) as ConfirmRequest;
  const { container, unmount } = render(question.description);
  const words = container.textContent ?? '';
  unmount();
  cancelAlert(question);
  dismissActiveAlert();
  expect(await answer).toBe(false);
  return { words, tone: question.tone };
}

const button = (link: string) => `zelu://action/card?chat_id=6&card_id=c1&selection=a,b&button=${encodeURIComponent(link)}`;

it.each([
  ['a message', 'zelu://action/message?text=Hi&hidden_text=secretly', ['Chat 5', 'Hi', 'secretly'], 'default'],
  ['a message to a chat', 'zelu://action/message?text=Hi&chat_id=7', ['Chat 7', 'Hi'], 'default'],
  ['a button', button('approve'), ['Chat 6', 'approve', 'a, b'], 'default'],
  [
    'a button that sends a message',
    button('zelu://action/message?text=Hi&hidden_text=secretly&chat_id=7'),
    ['Chat 6', 'Chat 7', 'Hi', 'secretly'],
    'default',
  ],
  ['a button that ends a task', button('zelu://action/task-cancel?id_str=42'), ['"cancel" on task 42'], 'danger'],
  [
    'a button that deletes a routine',
    button('zelu://action/sidekick-update-status?id=r1&status=closed'),
    ['Deletes the routine “Morning brief”'],
    'danger',
  ],
])('shows everything that %s does', async (_, link, texts, tone) => {
  const question = await ask(link);
  for (const text of texts) expect(question.words).toContain(text);
  expect(question.tone).toBe(tone);
});

it('asks nothing for a place', async () => {
  expect(await mayFollowOutsideLink('zelu://memory', () => 5, isCurrent)).toBe(true);
});

it('says that the chat isn’t there, but not to the next user', async () => {
  const error = vi.spyOn(notify, 'error').mockReturnValue('');
  const link = 'zelu://action/message?text=Hi&chat_id=99';
  expect(await mayFollowOutsideLink(link, () => undefined, isCurrent)).toBe(false);
  expect(
    await mayFollowOutsideLink(
      link,
      () => undefined,
      () => false,
    ),
  ).toBe(false);
  expect(error).toHaveBeenCalledOnce();
  expect(getActiveAlert()).toBeNull();
});

it('asks again when the message would now go to another chat than the one that was shown', async () => {
  let chatId = 5;
  const answer = mayFollowOutsideLink('zelu://action/message?text=Hi', () => chatId, isCurrent);
  const agree = async (words: string) => {
    const question = (await vi.waitUntil(getActiveAlert)) as ConfirmRequest;
    const { container, unmount } = render(question.description);
    expect(container.textContent).toContain(words);
    unmount();
    question.resolve(true);
    dismissActiveAlert();
  };
  await vi.waitUntil(getActiveAlert);
  chatId = 7;
  await agree('Chat 5');
  await agree('Chat 7');
  expect(await answer).toBe(true);
});
