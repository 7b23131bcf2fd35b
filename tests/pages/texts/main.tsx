import { StrictMode, useDeferredValue, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { useTranslation } from 'react-i18next';
import { isUiLanguageCode, SUPPORTED_UI_LANGUAGES, UI_LANGUAGE_REGISTRY, type UiLanguageCode } from '../../../common/i18n/languages.ts';
import { applyUiLanguageChoice, startI18n } from '../../../renderer/i18n/language.ts';
import './texts.css';

/** Shows every text of a language beside the English one, as it looks in Zelu: for whoever reads what is hard to bring up there. */

type Table = Readonly<Record<string, string>>;

const tableOf = (language: UiLanguageCode): Table => UI_LANGUAGE_REGISTRY[language].resources.translation;
const ENGLISH = tableOf('en');

/** Hong Kong takes from Traditional Chinese what it doesn't say differently. */
const textsOf = (language: UiLanguageCode): Table =>
  language === 'zh-Hant-HK' ? { ...tableOf('zh-Hant'), ...tableOf(language) } : tableOf(language);

function Texts() {
  const { i18n } = useTranslation();
  const [words, setWords] = useState('');
  const wanted = useDeferredValue(words.trim().toLowerCase());
  const language = isUiLanguageCode(i18n.language) ? i18n.language : 'en';
  const texts = textsOf(language);
  const keys = [...new Set([...Object.keys(ENGLISH), ...Object.keys(texts)])].sort();
  const rows = keys
    .map((key) => [key, ENGLISH[key] ?? '', texts[key] ?? ''] as const)
    .filter((row) => row.some((text) => text.toLowerCase().includes(wanted)));
  const missing = rows.filter(([, , text]) => !text).length;
  return (
    <main className="texts-page">
      <header>
        <select aria-label="Language" value={language} onChange={({ target }) => applyUiLanguageChoice(target.value as UiLanguageCode)}>
          {SUPPORTED_UI_LANGUAGES.map(({ code, nativeName }) => (
            <option key={code} value={code}>
              {nativeName}
            </option>
          ))}
        </select>
        <input
          type="search"
          aria-label="Search"
          placeholder="auth. or a word"
          value={words}
          onChange={({ target }) => setWords(target.value)}
        />
        <output>
          {rows.length} texts, {missing} missing
        </output>
      </header>
      <dl data-text-selectable="true">
        {rows.map(([key, english, text]) => (
          <div key={key}>
            <dt>{key}</dt>
            <dd lang="en">{english}</dd>
            <dd>{text}</dd>
          </div>
        ))}
      </dl>
    </main>
  );
}

startI18n();
// Without a signed-in user, the window has the fixed size of the sign-in.
window.zelu?.window?.setEntryWindowSize(null).catch(() => {});
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <StrictMode>
    <Texts />
  </StrictMode>,
);
