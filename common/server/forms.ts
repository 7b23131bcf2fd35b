/** A file, alone or with its name. */
export type FileArgument = Blob | { readonly blob: Blob; readonly filename?: string };

/** A text, a number or a file. A file without a name of its own gets the one given here. */
type Part = readonly [name: string, value: string | number | FileArgument | null | undefined, fileName?: string];

/** A form with its parts in this order. What is null or absent is left out, an empty text isn't. */
export function formOf(...parts: readonly Part[]): FormData {
  const form = new FormData();
  for (const [name, value, fileName] of parts) {
    if (value === null || value === undefined) continue;
    if (typeof value !== 'object') form.append(name, String(value));
    else if ('blob' in value) form.append(name, value.blob, value.filename || fileName);
    else form.append(name, value, fileName);
  }
  return form;
}
