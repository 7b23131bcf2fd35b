import type { Desktop, MessageOptions } from './api.ts';
import { openDialog } from './dialog-window.ts';
import type { MessageWords } from './page/protocol.ts';

const SIZE = { width: 460, height: 160 };
/** What is longer scrolls. */
const MAX_HEIGHT = 510;

/** Shows a message in a window of its own, so it needs no page of the application. */
export async function showMessage(desktop: Desktop, bridgeScript: string, message: MessageOptions): Promise<number> {
  const scriptArguments: MessageWords = [JSON.stringify(message)];
  // Above another window of the application it is found again. One that floats is too small for that.
  const parent =
    desktop.windows.find(({ isFocused }) => isFocused) ??
    desktop.windows.find(({ isVisible, isMinimized, isResizable }) => isVisible && !isMinimized && isResizable);
  let answer = message.buttons.length - 1;
  await openDialog(
    desktop,
    { title: message.title, bridgeScript, scriptArguments, size: SIZE, minimumSize: SIZE, parent },
    (close, window) => ({
      /** Only the page knows how high its words are, in the user's language and font. The window isn't shown yet. */
      fit(wanted: number) {
        const { x, y, width, height: before } = window.bounds;
        const height = Math.min(Math.ceil(wanted), MAX_HEIGHT);
        window.setMinimumSize({ width, height });
        window.setBounds({ x, y: Math.round(y + (before - height) / 2), width, height });
      },
      press(button: number) {
        answer = button;
        close();
      },
    }),
  );
  return answer;
}
