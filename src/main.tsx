/*
 * Loads the font and theme, then starts the app in the root element.
 */
import '@fontsource-variable/work-sans';
import './ui/theme.css';
import { startApp } from './start/start-app';

void startApp(document.getElementById('root')!);
