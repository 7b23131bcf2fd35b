import dbus from 'dbus-next';
import type { TrayItem } from '../api.ts';

type Properties = Record<string, unknown>;

const { Variant } = dbus;
const ROOT = 0;

/** The tray's menu, as a desktop's panel reads it. An item's id is its place in the list, from 1 on. */
export class MenuInterface extends dbus.interface.Interface {
  readonly Version = 3;
  readonly TextDirection = 'ltr';
  readonly Status = 'normal';
  readonly IconThemePath: string[] = [];
  #items: readonly (TrayItem | null)[] = [];
  #revision = 1;

  constructor() {
    super('com.canonical.dbusmenu');
  }

  setItems(items: readonly (TrayItem | null)[]): void {
    this.#items = items;
    this.#revision++;
    this.LayoutUpdated();
  }

  GetLayout(parent: number): unknown[] {
    const children = this.#items.map((_, index) => new Variant('(ia{sv}av)', [index + 1, this.#properties(index + 1), []]));
    return [this.#revision, [parent, this.#properties(parent), parent === ROOT ? children : []]];
  }

  GetGroupProperties(ids: number[]): unknown[] {
    const wanted = ids.length > 0 ? ids : [ROOT, ...this.#items.map((_, index) => index + 1)];
    return wanted.map((id) => [id, this.#properties(id)]);
  }

  GetProperty(id: number, name: string): unknown {
    return this.#properties(id)[name] ?? new Variant('s', '');
  }

  Event(id: number, event: string): void {
    if (event === 'clicked') this.#items[id - 1]?.click();
  }

  EventGroup(events: [number, string][]): number[] {
    for (const [id, event] of events) this.Event(id, event);
    return [];
  }

  AboutToShow(): boolean {
    return false;
  }

  AboutToShowGroup(): unknown[] {
    return [[], []];
  }

  LayoutUpdated(): unknown[] {
    return [this.#revision, ROOT];
  }

  #properties(id: number): Properties {
    if (id === ROOT) return { 'children-display': new Variant('s', 'submenu') };
    const item = this.#items[id - 1];
    // A single underscore would underline the letter after it.
    return item ? { label: new Variant('s', item.label.replaceAll('_', '__')) } : { type: new Variant('s', 'separator') };
  }
}

MenuInterface.configureMembers({
  properties: {
    Version: { signature: 'u', access: 'read' },
    TextDirection: { signature: 's', access: 'read' },
    Status: { signature: 's', access: 'read' },
    IconThemePath: { signature: 'as', access: 'read' },
  },
  methods: {
    GetLayout: { inSignature: 'iias', outSignature: 'u(ia{sv}av)' },
    GetGroupProperties: { inSignature: 'aias', outSignature: 'a(ia{sv})' },
    GetProperty: { inSignature: 'is', outSignature: 'v' },
    Event: { inSignature: 'isvu', outSignature: '' },
    EventGroup: { inSignature: 'a(isvu)', outSignature: 'ai' },
    AboutToShow: { inSignature: 'i', outSignature: 'b' },
    AboutToShowGroup: { inSignature: 'ai', outSignature: 'aiai' },
  },
  signals: { LayoutUpdated: { signature: 'ui' } },
});
