import { startI18n } from './i18n/language.ts';
import { MainWindow } from './shell/main-window-shell.tsx';
import { mountRenderer } from './shell/start.tsx';

/** The application itself. It runs once the document shows its splash. */

startI18n();
mountRenderer(<MainWindow />);
