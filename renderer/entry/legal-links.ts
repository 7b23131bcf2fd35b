/** The product's own web site, whose pages the application may open without asking. */
export const PRODUCT_WEB_HOST = 'www.zelu.localhost';

export const TERMS_URL = `https://${PRODUCT_WEB_HOST}/policies/terms-of-use/`;
export const PRIVACY_URL = `https://${PRODUCT_WEB_HOST}/policies/privacy-policy/`;
