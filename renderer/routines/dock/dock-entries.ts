/** An icon of the dock. One whose item is gone stays until it has faded out. */
export interface DockEntry<Item> {
  readonly key: string;
  readonly item: Item;
  readonly leaving: boolean;
}

/**
 * The icons to draw: those of the live items in their order, and each leaving one still behind the live one that it
 * followed.
 */
export function routineDockEntries<Item>(
  previous: readonly DockEntry<Item>[],
  live: readonly Omit<DockEntry<Item>, 'leaving'>[],
): DockEntry<Item>[] {
  const entries: DockEntry<Item>[] = [];
  let placed = 0;
  const placeUntil = (end: number) => {
    for (; placed < end; placed++) {
      const next = live[placed];
      if (next) entries.push({ ...next, leaving: false });
    }
  };
  for (const entry of previous) {
    const place = live.findIndex(({ key }) => key === entry.key);
    if (place === -1) entries.push({ ...entry, leaving: true });
    else placeUntil(place + 1);
  }
  placeUntil(live.length);
  return entries;
}
