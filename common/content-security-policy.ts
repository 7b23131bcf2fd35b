/** What a document may load and reach: the sources of each directive. */
export type Directives = Readonly<Record<string, readonly string[]>>;

export const writePolicy = (directives: Directives): string =>
  Object.entries(directives)
    .map(([name, sources]) => [name, ...sources].join(' '))
    .join('; ');
