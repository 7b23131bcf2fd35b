/** A document unpacks to more than anybody wants to read. */
export class DocumentTooLarge extends Error {
  override readonly name = 'DocumentTooLarge';
}
