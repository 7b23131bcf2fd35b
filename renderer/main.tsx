import { startI18n } from './i18n/language.ts';
import { mountRenderer } from './shell/start.tsx';

startI18n();
mountRenderer();
