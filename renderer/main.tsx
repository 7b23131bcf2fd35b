import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './ui/styles.ts';
import './main.css';

function FirstPage() {
  return (
    <main>
      <h1>{window.zelu?.app.name}</h1>
      <p>{window.zelu?.app.version}</p>
    </main>
  );
}

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <StrictMode>
    <FirstPage />
  </StrictMode>,
);
