import type { Page } from 'playwright-core';

/** Stores a file that the page makes, since bytes don't travel to it. */
export const storeText = (page: Page, fileName: string, text: string): Promise<string> =>
  page.evaluate(
    async ([fileName, text]) => {
      const [, resType = ''] = fileName.split('.');
      const content = new TextEncoder().encode(text);
      const answer = await window.zelu?.resource.upload({ content, fileName, resType, resFrom: 'uploads', resFromId: '0' });
      if (!answer?.ok) throw new Error(answer?.message);
      return answer.resourceId;
    },
    [fileName, text] as const,
  );
