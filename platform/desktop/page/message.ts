import type { PagePort } from '../../../common/page-port.ts';
import type { MessageOptions } from '../api.ts';
import page from './message.html?raw';
import type { MessageWords } from './protocol.ts';

/** The page of a message: what is said, and one or two buttons. */

/** A message can come in the middle of a sentence, which ends with a pause. */
const TYPING_PAUSE_MS = 500;

declare const pagePort: PagePort;
declare const processArguments: readonly [channel: string, ...MessageWords];

const [channel, message] = processArguments;
const { type, title, detail, buttons, defaultButton = 0 } = JSON.parse(message) as MessageOptions;

addEventListener('DOMContentLoaded', () => {
  document.body.innerHTML = page;
  document.body.dataset.type = type;
  Object.assign(document.body, { role: 'alertdialog', ariaLabel: title, ariaDescription: detail });
  const element = (id: string) => document.getElementById(id) as HTMLElement;
  element('title').textContent = title;
  element('detail').textContent = detail;
  const drawn = buttons.map((label, index) => {
    const button = document.createElement('button');
    button.textContent = label;
    button.className = index === defaultButton ? 'main' : '';
    button.onclick = () => void pagePort.request(`${channel}.press`, index);
    return button;
  });
  // The button that does something stands at the end, as in the application's own dialogs.
  element('buttons').append(...drawn.toReversed());
  drawn[defaultButton]?.focus();
  const { style } = document.body;
  style.height = 'auto';
  void pagePort.request(`${channel}.fit`, document.body.offsetHeight);
  style.height = '';
});

/** Whether the keys still belong to what the user was typing when the message took them over: the next space would answer it. */
let isTyping = true;
let lastKeyAt = 0;
addEventListener('focus', ({ timeStamp }) => {
  lastKeyAt = timeStamp;
});
addEventListener('keydown', (event) => {
  const { key, timeStamp } = event;
  isTyping &&= timeStamp - lastKeyAt < TYPING_PAUSE_MS;
  lastKeyAt = timeStamp;
  if (isTyping && (key === 'Enter' || key === ' ')) event.preventDefault();
  if (key === 'Escape') void pagePort.request(`${channel}.cancel`);
});
