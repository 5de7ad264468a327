/** What pages call to connect their forms. */
import { wordsFor } from './form-words.ts';
import { app, boot } from './reactive-app.ts';

const page = window as { LXReactiveRuntime?: unknown };
page.LXReactiveRuntime ??= { boot, app, wordsFor };
