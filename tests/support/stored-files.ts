import type { Page } from 'playwright-core';

/** Stores a file that the page makes, since bytes don't travel to it. A text in another encoding comes as its bytes. */
export const storeText = (page: Page, fileName: string, text: string | Uint8Array): Promise<string> =>
  page.evaluate(
    async ([fileName, bytes]) => {
      const [, resType = ''] = fileName.split('.');
      const content = Uint8Array.from(bytes);
      const answer = await window.zelu?.resource.upload({ content, fileName, resType, resFrom: 'uploads', resFromId: '0' });
      if (!answer?.ok) throw new Error(answer?.message);
      return answer.resourceId;
    },
    [fileName, [...Buffer.from(text)]] as const,
  );
