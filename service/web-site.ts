import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PRODUCT_WEB_HOST } from '../common/addresses.ts';
import { SHARE_TYPE_CODE } from '../common/share-links.ts';
import type { ServiceContext } from './context.ts';
import { sharedFilePage } from './files/share.ts';
import { insightPage, sharedInsight } from './insights/share.ts';
import { sharedRecap } from './recaps/share.ts';
import { recapPage } from './recaps/shared-page.ts';
import { routinePage } from './routines/shared-page.ts';
import { expiredPage } from './sharing/page.ts';
import { sitePage } from './site-page.ts';

const POLICIES = {
  'terms-of-use': ['Terms of Use', 'This edition of Zelu has no terms of use.'],
  'privacy-policy': ['Privacy Policy', 'This edition of Zelu has no privacy policy.'],
};

/** The product's own web site, as far as the application links to it. */
export function webSite(context: ServiceContext): void {
  const { api } = context;
  for (const [path, [title = '', text]] of Object.entries(POLICIES)) {
    api.onSite(`GET ${PRODUCT_WEB_HOST}/policies/${path}/`, () => sitePage(title, `<h1>${title}</h1><p>${text}</p>`));
  }
  api
    .onSite(`GET ${PRODUCT_WEB_HOST}/m/share`, async ({ query, headers }) => {
      const key = query.get('k') ?? '';
      const file = await sharedFilePage(context, key, headers.cookie);
      if (file) return file;
      const recap = sharedRecap(context, key);
      if (recap) return recapPage(recap);
      const insight = sharedInsight(context, key);
      if (insight) return insightPage(insight, context.routines.timeZoneOf(insight.account));
      return query.get('t') === SHARE_TYPE_CODE.routine ? routinePage(key, context.routines.shares.opened(key)) : expiredPage;
    })
    .onSite(`GET ${PRODUCT_WEB_HOST}/inter.woff2`, async () => ({
      bytes: await readFile(join(import.meta.dirname, 'inter.woff2')),
      type: 'font/woff2',
    }));
}
