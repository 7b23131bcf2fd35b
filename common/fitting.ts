import * as v from 'valibot';

/** The fields of any value that fit their schemas. One that doesn't counts as absent and spoils no other. */
export function fitting<E extends v.ObjectEntries>(entries: E, value: unknown): { [Name in keyof E]?: v.InferOutput<E[Name]> } {
  if (typeof value !== 'object' || value === null) return {};
  const record = value as Readonly<Record<string, unknown>>;
  const fields = Object.entries(entries).flatMap(([name, schema]) => {
    const { success, output } = v.safeParse(schema, record[name]);
    return success && name in record ? [[name, output]] : [];
  });
  return Object.fromEntries(fields);
}
