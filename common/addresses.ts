/**
 * The addresses that Zelu uses where nobody says otherwise. The makers' names end in ".example", which nobody can own.
 * Each server address ends in one "/".
 */

export const PRODUCTION_API_BASE_URL = 'https://api.zelu.example/';
export const BETA_API_BASE_URL = 'https://api.beta.zelu.example/';
export const PRODUCTION_WEB_BASE_URL = 'https://www.zelu.example/';
export const BETA_WEB_BASE_URL = 'https://www.beta.zelu.example/';

/** Where users write to when they need help. */
export const SUPPORT_EMAIL = 'support@zelu.example';
/** The invitation to the community. While there is none, nothing leads there. */
export const DISCORD_URL: string = '';

/** The names under which this computer's own parts are reached. The system resolves them to the computer itself. */
export const APPLICATION_HOST = 'app.zelu.localhost';
/** Where the application's pages find HTML files, which must not share their origin. */
export const PREVIEW_HOST = 'zelu-preview.localhost';
/** Where drawings of others become pictures. Frames of one host share a process, so nothing else is shown from here. */
export const DRAWING_HOST = 'zelu-drawing.localhost';
/** Where PDF files are drawn, for the same reason. */
export const PDF_HOST = 'zelu-pdf.localhost';
/** The product's own web site, whose pages the application may open without asking. */
export const PRODUCT_WEB_HOST = 'www.zelu.localhost';
export const GOOGLE_SIGN_IN_HOST = 'accounts.zelu.localhost';
export const APPLE_SIGN_IN_HOST = 'apple.zelu.localhost';
export const CONNECT_HOST = 'connect.zelu.localhost';

/** Whether what is sent there stays on this computer. */
export const isThisComputer = (address: string): boolean =>
  URL.canParse(address) && /^(127(\.\d+){3}|\[::1\]|(.+\.)?localhost)$/.test(new URL(address).hostname);

/** What a preview of an HTML resource may load: these versions, from these places. */
export const PREVIEW_SOURCES = {
  scripts: [
    'https://cdn.jsdelivr.net/npm/@tailwindcss/browser@4.1.13/dist/index.global.js',
    'https://cdn.jsdelivr.net/npm/chart.js@4.5.0/dist/chart.umd.js',
  ],
  styles: ['https://cdnjs.cloudflare.com/ajax/libs/font-awesome/6.5.2/css/all.min.css', 'https://fonts.googleapis.com/css2'],
  fonts: ['https://cdnjs.cloudflare.com/ajax/libs/font-awesome/6.5.2/webfonts/', 'https://fonts.gstatic.com/s/'],
};
