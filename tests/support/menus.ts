import type { CDPSession, Page } from 'playwright-core';
import { expect } from 'vitest';
import { until } from './wait.ts';

/** The application's menus in a page, as a user reaches them by the keyboard. */
export class Menus {
  readonly #page: Page;
  readonly #session: CDPSession;

  static async of(page: Page): Promise<Menus> {
    return new Menus(page, await page.context().newCDPSession(page));
  }

  private constructor(page: Page, session: CDPSession) {
    this.#page = page;
    this.#session = session;
  }

  /** The items that show. No script of the page can see them. */
  async items(role: 'menubar' | 'menu', { onlyEnabled = false } = {}): Promise<string[]> {
    const { nodes } = await this.#session.send('Accessibility.getFullAXTree');
    const parents = nodes.filter((node) => node.role?.value === role).map(({ nodeId }) => nodeId);
    const isWithin = (id: string | undefined): boolean => {
      if (id === undefined) return false;
      return parents.includes(id) || isWithin(nodes.find(({ nodeId }) => nodeId === id)?.parentId);
    };
    const isDisabled = ({ properties }: (typeof nodes)[number]) =>
      properties?.some(({ name, value }) => name === 'disabled' && value.value);
    const found = nodes.filter(({ role, parentId }) => role?.value === 'menuitem' && isWithin(parentId));
    return found.filter((node) => !onlyEnabled || !isDisabled(node)).map(({ name }) => name?.value);
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.#page.keyboard.press(key);
  }

  async open(): Promise<void> {
    await this.press('Alt');
    await until(async () => (await this.items('menubar')).length > 0, 'the menu bar');
  }

  async choose(menu: string, item: string): Promise<void> {
    await this.open();
    for (const _ of (await this.items('menubar')).slice(0, (await this.items('menubar')).indexOf(menu))) await this.press('ArrowRight');
    await this.press('Enter');
    // The arrow keys pass over the others.
    const labels = await this.items('menu', { onlyEnabled: true });
    const index = labels.findIndex((label) => label.startsWith(item));
    expect(labels[index]).toBeDefined();
    for (const _ of labels.slice(0, index)) await this.press('ArrowDown');
    await this.press('Enter');
    expect(await this.items('menubar')).toEqual([]);
  }
}
