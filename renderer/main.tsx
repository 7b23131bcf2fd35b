import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import './main.css';

function FirstPage() {
  const { name, version } = window.zelu.app;
  return (
    <main>
      <h1>{name}</h1>
      <p>{version}</p>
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
