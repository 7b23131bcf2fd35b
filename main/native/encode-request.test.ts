import { expect, it } from 'vitest';
import { UploadResourceRequest } from '../../common/services/resource/resource.ts';
import { encodeRequest } from './encode-request.ts';

it.each([0, 5, 3 * 1024 * 1024 + 5])('encodes a request with a file of %i bytes as its message says', async (size) => {
  const request = UploadResourceRequest.create({ content: new Uint8Array(size).fill(7), fileName: 'a.bin', resType: 'other' });
  const encoded = await encodeRequest(UploadResourceRequest, request);
  expect(Buffer.compare(encoded, UploadResourceRequest.encode(request).finish())).toBe(0);
});
