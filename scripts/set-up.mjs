// Makes a fresh clone ready: packages, and what is asked for beside them.
//   node scripts/set-up.mjs             packages and an up-to-date build (before `npm start` and `npm run service`)
//   node scripts/set-up.mjs --packages  packages only
//   node scripts/set-up.mjs --tests     packages, and the programs that the tests drive
// It runs on the machine's own Node.js, before any package is there: plain JavaScript, no imports but Node's.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const asked = process.argv[2];
/** Debian's packages, named as their commands are. */
const TEST_PROGRAMS = ['chromium', 'chromium-headless-shell', 'espeak-ng'];

if (Number(process.versions.node.split('.')[0]) < 20) {
  stop(`Lumivex needs Node.js 20 or newer to set itself up; this is ${process.version}.`);
}
installPackages();
if (asked === '--tests') installTestPrograms();
if (asked === undefined) run(ownNode(), [join(root, 'scripts/build.ts'), '--if-changed']);

function installPackages() {
  const stamp = join(root, 'node_modules', '.lumivex-packages');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  // The last thing that an installation writes.
  const names = join(root, 'shared/asks/data/given-names.json');
  const isThere = existsSync(ownNode()) && existsSync(names);
  if (isThere && existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  installLibrary();
  console.log('Installing packages (once) …');
  // What is there already stays in place: another window of the program may be running from it.
  const how = existsSync(join(root, 'node_modules')) ? ['install', '--no-save'] : ['ci'];
  // Servers and containers often say that they are for production, where npm leaves out what builds the program.
  run('npm', [...how, '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']);
  writeFileSync(stamp, wanted);
}

/** The project's own Node.js needs one that a bare Linux lacks. */
function installLibrary() {
  if (process.platform !== 'linux') return;
  const known = spawnSync('/sbin/ldconfig', ['-p'], { encoding: 'utf8' });
  if (known.status !== 0 || known.stdout.includes('libatomic.so.1')) return;
  if (!canInstall())
    stop('Lumivex needs the library libatomic1: install it with the system’s package manager.');
  install(['libatomic1']);
}

/** Without a browser no test can run. Those that lack another program skip, and say so. */
function installTestPrograms() {
  const missing = TEST_PROGRAMS.filter((name) => spawnSync(name, ['--version']).error);
  if (missing.length > 0 && canInstall()) install([...missing, 'fonts-liberation']);
  const found = spawnSync(ownNode(), [
    '-e',
    `import('${join(root, 'apps/desktop/platform/find-browser.ts')}').then((m) => process.exit(m.findBrowser() ? 0 : 1))`,
  ]);
  if (found.status !== 0)
    stop('The browser tests need Chromium, Chrome or Edge: install one, or name it in LX_BROWSER.');
}

function canInstall() {
  return process.platform === 'linux' && process.getuid?.() === 0 && !spawnSync('apt-get', ['--version']).error;
}

function install(names) {
  console.log(`Installing ${names.join(', ')} (once) …`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  run('apt-get', ['update', '-qq'], env);
  // Not every system of this family has each of them.
  const known = names.filter((name) => spawnSync('apt-cache', ['show', name]).status === 0);
  run('apt-get', ['install', '-y', '-qq', ...known], env, 'ignore');
}

/** The project's own Node.js, from the package `node`. */
function ownNode() {
  return join(root, 'node_modules', '.bin', process.platform === 'win32' ? 'node.cmd' : 'node');
}

function run(command, args, env = process.env, out = 'inherit') {
  const shell = process.platform === 'win32';
  const done = spawnSync(command, args, { cwd: root, env, shell, stdio: ['ignore', out, 'inherit'] });
  if (done.status !== 0) stop(`Set-up stopped: "${command} ${args.join(' ')}" did not succeed.`);
}

function stop(why) {
  console.error(why);
  process.exit(1);
}
