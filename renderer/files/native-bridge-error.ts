/** What a request to the main process answered in place of success. */
export class NativeBridgeError extends Error {
  override readonly name: string = 'NativeBridgeError';
  readonly reason: string;

  constructor(reason: string, message: string) {
    super(message);
    this.reason = reason;
  }
}
