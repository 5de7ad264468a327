// Starts the desktop program. This file only joins the areas together: each of them says for itself what it does.
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { LOCAL_APP_HOST } from '#shared/shell/local-hosts.ts';
import packageFile from '../../../package.json' with { type: 'json' };
import { startHost } from '../platform/start-host.ts';

const root = fileURLToPath(new URL('../../../', import.meta.url));
const host = await startHost({
  resources: join(root, 'dist'),
  version: packageFile.version,
  opened: process.argv[2],
  // The browser takes longest to start: it begins before the rest of the program is loaded.
  firstWindow: (port) => ({ url: `http://${LOCAL_APP_HOST}:${port}/app/~local/`, partition: 'local' }),
});
if (host) {
  const { setupLocalWorkspace } = await import('./local-view/set-up.ts');
  const workspace = await setupLocalWorkspace({
    host,
    port: host.port,
    root: resolve(process.env.LX_WORKSPACE || join(homedir(), 'Lumivex')),
  });
  await workspace.enter();
  await host.ended;
}
process.exit();
