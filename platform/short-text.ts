/** More than any description of a release takes. */
const MOST_BYTES = 1024 * 1024;

/** The text of an answer that is short by its nature. One that doesn't end would otherwise fill the memory. */
export async function readShortText({ body }: Response): Promise<string> {
  const chunks: Uint8Array[] = [];
  let length = 0;
  for await (const chunk of (body ?? []) as AsyncIterable<Uint8Array>) {
    length += chunk.length;
    if (length > MOST_BYTES) throw new Error('The answer is too long');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString();
}
