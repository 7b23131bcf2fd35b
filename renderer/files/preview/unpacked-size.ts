const END = 0x06054b50;
const END_BYTES = 22;
const ENTRY = 0x02014b50;
const ENTRY_BYTES = 46;

/** How many bytes a zip archive says that it holds; 0 for what is none. */
export function unpackedSize({ buffer, byteOffset, byteLength }: Uint8Array): number {
  const view = new DataView(buffer, byteOffset, byteLength);
  let end = byteLength - END_BYTES;
  while (end >= 0 && view.getUint32(end, true) !== END) end--;
  if (end < 0) return 0;
  let size = 0;
  let entry = view.getUint32(end + 16, true);
  while (entry <= byteLength - ENTRY_BYTES && view.getUint32(entry, true) === ENTRY) {
    size += view.getUint32(entry + 24, true);
    // The name and two more fields follow, each as long as it says.
    entry += ENTRY_BYTES + [28, 30, 32].reduce((sum, place) => sum + view.getUint16(entry + place, true), 0);
  }
  return size;
}
