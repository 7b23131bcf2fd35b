import type { Locator, Page } from 'playwright-core';

/** What journeys press and read in many places. The place is asked for each time: most are there only once a journey runs. */
export function within(place: () => Page | Locator) {
  const button = (name: string | RegExp) => place().getByRole('button', { name, exact: true }).filter({ visible: true });
  const answers = () => place().locator('[data-chat-turn=answer]:visible');
  return {
    button,
    press: (name: string | RegExp) => button(name).click(),
    answers,
    /** The newest one of the chat that shows. */
    answer: () => answers().last(),
    /** What Zelu tells above the page, for a moment. */
    notice: (text: string | RegExp) => place().locator('[data-zelu-toast]').getByText(text).last(),
    question: () => place().getByRole('alertdialog'),
    settings: () => place().getByRole('dialog', { name: 'Settings' }),
  };
}
