import { useEffect, useState } from 'react';
import { sleep } from '../../common/time.ts';

const FONT_READY_TIMEOUT_MS = 3000;

/** Settles when the document's fonts are there, at the latest after three seconds, and never fails. */
async function fontsReady(): Promise<void> {
  const { fonts } = document as Partial<Document>;
  if (fonts?.ready) await Promise.race([fonts.ready.catch(() => {}), sleep(FONT_READY_TIMEOUT_MS)]);
}

const areFontsLoading = () => (document as Partial<Document>).fonts?.status === 'loading';

/** Whether the page can be shown without its text changing shape afterwards. */
export function useAppReady(): { readonly ready: boolean } {
  const [ready, setReady] = useState(() => !areFontsLoading());
  useEffect(() => {
    let isMounted = true;
    void fontsReady().then(() => {
      if (isMounted) setReady(true);
    });
    return () => {
      isMounted = false;
    };
  }, []);
  return { ready };
}
