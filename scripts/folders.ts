// Where the project lies, and where its builds go.
import { dirname, join, resolve } from 'node:path';

export const ROOT = dirname(import.meta.dirname);

/** `LX_DIST` names another folder, so that several builds of one work tree can be tried side by side. */
export const DIST = resolve(process.env.LX_DIST || join(ROOT, 'dist'));
