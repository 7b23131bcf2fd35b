import { readFileSync } from 'node:fs';
import { inflateRawSync } from 'node:zlib';

/** The files of a zip archive, in their order. */
export function readZip(path: string): Map<string, Buffer> {
  const bytes = readFileSync(path);
  const short = (at: number) => bytes.readUInt16LE(at);
  const long = (at: number) => bytes.readUInt32LE(at);
  const files = new Map<string, Buffer>();
  const end = bytes.lastIndexOf('PK\x05\x06', undefined, 'latin1');
  let entry = long(end + 16);
  for (let count = short(end + 10); count > 0; count--) {
    const name = bytes.toString('utf8', entry + 46, entry + 46 + short(entry + 28));
    const header = long(entry + 42);
    const start = header + 30 + short(header + 26) + short(header + 28);
    files.set(name, inflateRawSync(bytes.subarray(start, start + long(entry + 20))));
    entry += 46 + short(entry + 28) + short(entry + 30) + short(entry + 32);
  }
  return files;
}
