// Starts the development service and says how to sign in.
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { SERVICE_APP_HOST, SERVICE_PHONE_HOST } from '#shared/shell/local-hosts.ts';
import { PEOPLE } from './accounts/people.ts';
import { startService } from './service.ts';
import { startSampleComputers } from './teammate/sample-computers.ts';

/**
 * Reads its settings from the environment, starts the service and prints the ways to sign in. An
 * empty variable counts as one that isn't set, because the defaults come in through ||. The sample
 * computers need the origin of the running service, so they start after it, and nobody waits for
 * them: the links appear even if they fail.
 */
const {
  LX_SERVICE_FOLDER,
  LX_SERVICE_PORT,
  LX_DESKTOP_PORT,
  LX_DIST,
  LX_DESIGN_WAIT_MS,
  LX_SERVICE_INVITATION,
} = process.env;
const folder = resolve(LX_SERVICE_FOLDER || join(homedir(), '.lumivex-service'));

const service = await startService({
  port: Number(LX_SERVICE_PORT || 47832),
  folder,
  built: LX_DIST || fileURLToPath(new URL('../../dist', import.meta.url)),
  desktopPort: Number(LX_DESKTOP_PORT || 47831),
  intakePace: () => wait(900),
  // This timer alone doesn't keep the process alive.
  longFiguresPace: () => wait(20_000, undefined, { ref: false }),
  invitationCode: LX_SERVICE_INVITATION || undefined,
  designWaitMs: Number(LX_DESIGN_WAIT_MS || 10 * 60_000),
});
const { origin, appOrigin } = service;
const computers = startSampleComputers({ origin, folder: join(folder, 'computers') });
computers.catch((error) => console.warn('The computers of the sample people did not start:', error));
/**
 * The first of PEOPLE is printed as the main sign-in, the others as colleagues.
 */
const [sample, ...colleagues] = PEOPLE.map(
  ({ id, displayName }) => `${displayName}: ${appOrigin}/sign-in/${id}`,
);

console.log(`
Sign in as
  ${sample}
or as a colleague, in another browser profile
  ${colleagues.join('\n  ')}
or in the app: their first name and @lumivex.test, with any password

All mails and text messages, and a link for each way in: ${appOrigin}/outbox

Ben's and Chiara's computers answer when somebody asks them for a file; Dana's is switched off

On a phone that only plays one: ${appOrigin.replace(SERVICE_APP_HOST, SERVICE_PHONE_HOST)}

In the desktop program: LX_SERVICE_ORIGIN=${origin} npm start
Pages: ${folder}

The service is ready: ${appOrigin}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    // The computers are switched off before the service that they talk to. If they never started,
    // there is nothing to switch off.
    const switchOff = await computers.catch(() => null);
    await switchOff?.();
    // Ends the process even when closing fails.
    await service.close().finally(() => process.exit());
  });
}
