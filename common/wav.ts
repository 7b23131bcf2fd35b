export const WAV_HEADER_BYTES = 44;
const MAX_DATA_BYTES = 2 ** 32 - 1 - 36;
const MAX_SAMPLES = Math.floor(MAX_DATA_BYTES / 2);

/** A complete WAV file of 16-bit mono samples. */
export function encodeWavMono16(pcm: Uint8Array, sampleRate: number): Uint8Array {
  const samples = Math.floor(pcm.length / 2);
  if (samples > MAX_SAMPLES) throw new RangeError(`PCM sample count ${samples} exceeds the WAV mono 16-bit limit ${MAX_SAMPLES}.`);
  const bytes = samples * 2;
  const file = new Uint8Array(WAV_HEADER_BYTES + bytes);
  const view = new DataView(file.buffer);
  const text = (offset: number, word: string) => file.set(new TextEncoder().encode(word), offset);
  text(0, 'RIFF');
  view.setUint32(4, 36 + bytes, true);
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  text(36, 'data');
  view.setUint32(40, bytes, true);
  file.set(pcm.subarray(0, bytes), WAV_HEADER_BYTES);
  return file;
}

export const encodeWav = (pcm: Uint8Array): Uint8Array => encodeWavMono16(pcm, 16_000);
