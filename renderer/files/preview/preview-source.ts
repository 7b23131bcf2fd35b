import { createContext } from 'react';

/** Whether Markdown shows as it is written. Null: each text has a choice of its own. */
export const FilePreviewSourceContext = createContext<boolean | null>(null);
