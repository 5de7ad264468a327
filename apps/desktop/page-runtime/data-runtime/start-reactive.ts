/** What pages call to connect their forms. */
import { app, boot } from './reactive-app.ts';

const page = window as { LXReactiveRuntime?: unknown };
page.LXReactiveRuntime ??= { boot, app };
