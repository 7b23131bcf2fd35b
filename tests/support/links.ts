import type { Page } from 'playwright-core';
import { DEEP_LINK_ATTRIBUTE } from '../../renderer/ui/links/open-link.ts';

/** Follows a link of the application's own, as if it stood on the page. */
export const openLink = (page: Page, href: string): Promise<void> =>
  page.evaluate(
    ([attribute, link]) => {
      const anchor = document.createElement('a');
      anchor.href = link;
      anchor.setAttribute(attribute, 'true');
      document.body.append(anchor);
      anchor.click();
      anchor.remove();
    },
    [DEEP_LINK_ATTRIBUTE, href] as const,
  );
