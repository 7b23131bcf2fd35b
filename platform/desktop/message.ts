import type { Desktop, MessageOptions } from './api.ts';
import { openDialog } from './dialog-window.ts';
import type { MessageWords } from './page/protocol.ts';

const WIDTH = 460;
/** What the window has beside the lines of the detail: the title, the buttons and the space around them. */
const FRAME_HEIGHT = 128;
const LINE_HEIGHT = 19;
/** So many letters fit in a line, roughly. What doesn't fit in the window scrolls. */
const LINE_LENGTH = 54;
const MAX_LINES = 20;

/** In letters. Those of East Asia take the room of two. */
const lengthOf = (text: string) => text.length + (text.match(/[\u3000-\uffe6]/g)?.length ?? 0);

/** Shows a message in a window of its own, so it needs no page of the application. */
export async function showMessage(desktop: Desktop, bridgeScript: string, message: MessageOptions): Promise<number> {
  const lines = message.detail.split('\n').reduce((sum, line) => sum + Math.max(1, Math.ceil(lengthOf(line) / LINE_LENGTH)), 0);
  const size = { width: WIDTH, height: FRAME_HEIGHT + Math.min(lines, MAX_LINES) * LINE_HEIGHT };
  const scriptArguments: MessageWords = [JSON.stringify(message)];
  const parent = desktop.windows.find(({ isFocused }) => isFocused);
  let answer = message.buttons.length - 1;
  await openDialog(desktop, { title: message.title, bridgeScript, scriptArguments, size, minimumSize: size, parent }, (close) => ({
    press(button: number) {
      answer = button;
      close();
    },
  }));
  return answer;
}
