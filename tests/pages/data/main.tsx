import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { fetchResourceScreenshotUrl } from '../../../renderer/files/resource-pictures.ts';
import { startI18n } from '../../../renderer/i18n/language.ts';
import { AuthStateProvider, useAuthState, useSignedInDisplayName } from '../../../renderer/server/auth-state.tsx';
import { getZeluEventHub } from '../../../renderer/server/event-hub.ts';
import { useZeluQueryRevalidationSource } from '../../../renderer/shell/revalidation-source.ts';
import { configureRendererServerSdk } from '../../../renderer/shell/server-access.ts';
import { FileThumbnailProvider } from '../../../renderer/ui/files/file-thumbnails.tsx';
import './data.css';
import { Dictionary } from './dictionary.tsx';
import { Events } from './events.tsx';
import { Files } from './files.tsx';
import { ManyDates } from './many-dates.tsx';
import { ManyQueries } from './many-queries.tsx';
import { Reports } from './reports.tsx';
import { Routines } from './routines.tsx';
import { Todos } from './todos.tsx';

/** Shows the signed-in user's data as every page reads it, with a button for each write, and the events that tell of it. */

function DataPage() {
  useZeluQueryRevalidationSource();
  const { ready } = useAuthState();
  const name = useSignedInDisplayName();
  return (
    <main className="data-page">
      <p className="data-user">{name ? `Signed in as ${name}` : ready ? 'Signed out' : 'Looking for your session…'}</p>
      <Todos />
      <Routines />
      <Dictionary />
      <Events />
      <Files />
      <ManyQueries />
      <ManyDates />
      <Reports />
    </main>
  );
}

startI18n();
configureRendererServerSdk();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <StrictMode>
    <AuthStateProvider>
      <FileThumbnailProvider loadScreenshotUrl={fetchResourceScreenshotUrl} onReconnected={getZeluEventHub().onReconnected}>
        <DataPage />
      </FileThumbnailProvider>
    </AuthStateProvider>
  </StrictMode>,
);
