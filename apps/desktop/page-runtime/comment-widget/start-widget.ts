/**
 * The comment widget: the threads of the page, the panel that lists them, and the button that opens a new one. The page
 * runtime loads it as a script of its own and does for it whatever touches the page.
 */
import { runtime, widget } from './connect.ts';
import { startComments } from './start-comments.ts';

if (runtime) startComments(runtime, widget);
