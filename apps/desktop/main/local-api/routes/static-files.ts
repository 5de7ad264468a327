// The runtimes, styles and pictures that pages link below "/static/": from the web build that a page opened under,
// else from the program's own files.
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type LocalApiAnswer, notFound } from '../answers.ts';
import type { ApiCall, RouteTable } from '../api-call.ts';
import { fileAnswer } from '../file-answer.ts';

/** The files of a downloaded web build. A page stays on the build that was pinned for it. */
export interface WebBuildFiles {
  staticFile(path: string, pin: string): Promise<LocalApiAnswer>;
  appFile(path: string): Promise<LocalApiAnswer>;
}

export interface StaticFilesOptions {
  /** Asked at every request: a build may come into use while the program runs. */
  build: () => WebBuildFiles | null;
  /** The page runtime's browser build. */
  preloadPath: string;
  staticRoot: string;
}

export function staticFileRoutes({ build, preloadPath, staticRoot }: StaticFilesOptions): RouteTable {
  return {
    async 'GET /static/*'(call, path) {
      if (!isPlainPath(path)) return notFound();
      const files = build();
      if (files) return files.staticFile(path, call.frame ? `cap:${call.frame.id}` : 'view');
      if (path === 'iframe-preload.js') return fileOfProgram(call, preloadPath);
      const answer = await fileOfProgram(call, join(staticRoot, ...path.split('/')));
      Object.assign(answer.headers, { 'Cache-Control': 'max-age=3600', 'Access-Control-Allow-Origin': '*' });
      return answer;
    },
  };
}

/** Neither hidden names nor steps upwards. */
function isPlainPath(path: string): boolean {
  return Boolean(path) && !/[\0\\]/.test(path) && !path.split('/').some((segment) => segment.startsWith('.'));
}

async function fileOfProgram(call: ApiCall, path: string): Promise<LocalApiAnswer> {
  const facts = await stat(path);
  return facts.isFile() ? fileAnswer({ path, name: path, facts }, call.header) : notFound();
}
