import type { CDPSession, Page } from 'playwright-core';
import { expect } from 'vitest';
import { until } from './wait.ts';

/** The application's menus, which the shell draws over the page. No script of the page can see them. */
export class MenuBar {
  readonly #page: Page;
  readonly #session: CDPSession;

  static of = async (page: Page): Promise<MenuBar> => new MenuBar(page, await page.context().newCDPSession(page));

  private constructor(page: Page, session: CDPSession) {
    this.#page = page;
    this.#session = session;
  }

  /** The items that show. */
  async items(role: 'menubar' | 'menu', { onlyEnabled = false } = {}): Promise<string[]> {
    const { nodes } = await this.#session.send('Accessibility.getFullAXTree');
    const parents = nodes.filter((node) => node.role?.value === role).map(({ nodeId }) => nodeId);
    const isWithin = (id: string | undefined): boolean => {
      if (id === undefined) return false;
      return parents.includes(id) || isWithin(nodes.find(({ nodeId }) => nodeId === id)?.parentId);
    };
    const found = nodes.filter(({ role, parentId }) => role?.value === 'menuitem' && isWithin(parentId));
    const isDisabled = ({ properties }: (typeof nodes)[number]) =>
      properties?.some(({ name, value }) => name === 'disabled' && value.value);
    return found.filter((node) => !onlyEnabled || !isDisabled(node)).map(({ name }) => name?.value);
  }

  async open(): Promise<void> {
    await this.#page.keyboard.press('Alt');
    await until(async () => (await this.items('menubar')).length > 0, 'the menu bar');
  }

  /** Chooses an item by the keyboard. */
  async choose(menu: string, item: string): Promise<void> {
    await this.open();
    for (const _ of (await this.items('menubar')).slice(0, (await this.items('menubar')).indexOf(menu))) await this.#press('ArrowRight');
    await this.#press('Enter');
    const labels = await this.items('menu', { onlyEnabled: true });
    const index = labels.findIndex((label) => label.startsWith(item));
    expect(labels[index]).toBeDefined();
    for (const _ of labels.slice(0, index)) await this.#press('ArrowDown');
    await this.#press('Enter');
    expect(await this.items('menubar')).toEqual([]);
  }

  #press(key: string): Promise<void> {
    return this.#page.keyboard.press(key);
  }
}
