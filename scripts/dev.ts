// For working on the program: builds what changes and reloads the windows; a change of the main process starts it anew.
import { spawn } from 'node:child_process';
import { utimes } from 'node:fs/promises';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { build, type Plugin, type Rollup } from 'vite';
import { BUILDS } from './builds.ts';
import { noteWatched } from './built.ts';
import { DIST, ROOT } from './folders.ts';

const windows = new Set<ServerResponse>();
const reloads = createServer((_request, response) => {
  response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Access-Control-Allow-Origin': '*' });
  response.write(': hello\n\n');
  windows.add(response);
  response.on('close', () => windows.delete(response));
});
await new Promise<void>((resolve) => reloads.listen(0, '127.0.0.1', resolve));
const { port } = reloads.address() as AddressInfo;

/** Windows listen for the next build. */
const reloading: Plugin = {
  name: 'reload-windows',
  transformIndexHtml: () => [
    {
      tag: 'script',
      children: `new EventSource('http://127.0.0.1:${port}').onmessage = () => location.reload();`,
      injectTo: 'body',
    },
  ],
};

noteWatched();
await Promise.all(BUILDS.map(watch));
const program = spawn(process.execPath, ['--watch', join(ROOT, 'apps/desktop/main/start.ts')], {
  stdio: 'inherit',
});
program.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => program.kill(signal));

/** Settles when the first build is done; each later one reloads the windows. */
async function watch(config: (typeof BUILDS)[number]): Promise<void> {
  const watcher = (await build({
    ...config,
    configFile: false,
    logLevel: 'warn',
    plugins: [...(config.plugins ?? []), reloading],
    build: { ...config.build, watch: {}, minify: false },
  })) as Rollup.RollupWatcher;
  await new Promise<void>((resolve) => {
    watcher.on('event', async (event) => {
      if (event.code === 'ERROR') console.error(event.error.message);
      if (event.code !== 'END' && event.code !== 'ERROR') return;
      resolve();
      // Pages are opened on other hosts from then on: where they were, the browser keeps the old files.
      const now = new Date();
      await utimes(join(DIST, 'static/iframe-preload.js'), now, now).catch(() => {});
      for (const window of windows) window.write('data: built\n\n');
    });
  });
}
