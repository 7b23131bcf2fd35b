import { PRODUCT_WEB_HOST } from '../../common/addresses.ts';

export const TERMS_URL = `https://${PRODUCT_WEB_HOST}/policies/terms-of-use/`;
export const PRIVACY_URL = `https://${PRODUCT_WEB_HOST}/policies/privacy-policy/`;
