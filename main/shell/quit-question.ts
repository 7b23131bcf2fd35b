import * as v from 'valibot';
import type { QuitAnswer } from '../../bridge/contract/shell.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import { checked } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { MainWindow } from './main-window.ts';

/** A page that hasn't reacted to the question by then has crashed or hangs, and Zelu quits without its answer. */
const PATIENCE_MS = 5000;

const Answer = v.picklist(['asking', 'yes', 'no']);

/** Answers a function that has the page of the main window find out whether Zelu may quit: the user may be in a meeting, or have typed what isn't saved. */
export function prepareQuitQuestion(requests: RequestRegistry, main: MainWindow): (mayAsk: boolean) => Promise<boolean> {
  let hear = (_: QuitAnswer) => {};
  requests.handle(
    'window.answerQuit',
    checked(Answer, new Error('Invalid answer to the question whether to quit.'), (answer, { window }: PageDocument) => {
      if (window === main.window) hear(answer);
    }),
  );

  // The user may want to quit just when nobody was to be asked.
  const questions = new SerialQueue();
  const ask = (mayAsk: boolean) =>
    new Promise<boolean>((resolve) => {
      const { window } = main;
      if (!window.document) return resolve(true);
      // Unasked, Zelu also waits for a page that is only slow.
      const patience = setTimeout(() => resolve(mayAsk), PATIENCE_MS);
      // Without the page there is no unsaved text to ask about.
      const stopWaiting = window.document.onEnd(() => resolve(true));
      hear = (answer) => {
        clearTimeout(patience);
        if (answer === 'asking') return main.focus();
        stopWaiting();
        resolve(answer === 'yes');
      };
      window.push('window.onQuitRequested', { mayAsk, isListening: main.isListening() });
    });
  return (mayAsk) => questions.run(() => ask(mayAsk));
}
