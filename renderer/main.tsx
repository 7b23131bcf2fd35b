import { startI18n } from './i18n/language.ts';
import { mountRenderer } from './shell/start.tsx';
import './ui/styles.ts';

startI18n();
mountRenderer();
