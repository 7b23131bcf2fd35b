import './ui/styles.ts';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { useTranslation } from 'react-i18next';
import { startI18n } from './i18n/language.ts';
import './main.css';

function FirstPage() {
  const { t } = useTranslation();
  return (
    <main>
      <h1>{t('app.name')}</h1>
      <p>{window.zelu?.app.version}</p>
      <p>{t('common.comingSoon')}</p>
    </main>
  );
}

startI18n();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <StrictMode>
    <FirstPage />
  </StrictMode>,
);
