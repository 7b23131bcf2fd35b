/** A key for each text, the same for as long as the list is. The first of equal texts has the text itself. */
export function stableTextKeys(texts: readonly string[]): string[] {
  const reserved = new Set(texts);
  const taken = new Set<string>();
  const seen = new Map<string, number>();
  return texts.map((text) => {
    let count = seen.get(text) ?? 0;
    seen.set(text, count + 1);
    let key = count === 0 ? text : `${text}#${count}`;
    while (taken.has(key) || (key !== text && reserved.has(key))) key = `${text}#${++count}`;
    taken.add(key);
    return key;
  });
}
