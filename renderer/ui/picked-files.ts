/** What was chosen in a field for files, which can then choose the same again. */
export function takePickedFiles(field: HTMLInputElement): File[] {
  const files = [...(field.files ?? [])];
  field.value = '';
  return files;
}
