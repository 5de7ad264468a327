// Stands in for the page from which people load the program for their computer.
import { APP_DOWNLOADS } from '#shared/teammate/app-download.ts';
import { servicePage } from '../serving/choice-page.ts';

/** Null for another address. */
export function computerAppPage(pathname: string): Response | null {
  if (!pathname.startsWith(APP_DOWNLOADS)) return null;
  return servicePage(
    'The program for your computer',
    '<p>Here the program would be loaded. From its source it is started with <code>npm start</code>.</p>',
  );
}
