/*
 * Checks how the firewall's state becomes a verdict, how scripts are quoted and encoded, and when
 * a seal exists at all. Readings are built from one complete, sealed example, and each case spoils
 * a single thing in it. No firewall is touched: a fake runner hands out prepared answers, and the
 * real runner is pointed at small Unix programs instead of PowerShell.
 */
import { expect, test } from 'vitest';
import { literal, powershellRunner } from './powershell.ts';
import { engineSeal, evaluateSeal, setupScript, windowsSeal } from './windows-seal.ts';

const PROGRAM = 'C:\\Program Files\\Lumivex\\engine\\llama-server.exe';
/**
 * Capitals and forward slashes differ from PROGRAM on purpose: the rule must still match it once
 * both paths are brought to one form.
 */
const rule = (direction: string, changed = {}) => ({
  direction,
  action: 'Block',
  enabled: 'True',
  remote: 'Any',
  profile: 'Any',
  program: PROGRAM.toUpperCase().replaceAll('\\', '/'),
  ...changed,
});
const both = [rule('Inbound'), rule('Outbound')];
const on = { service: 'Running', profiles: [{ enabled: 'True' }, { enabled: 'True' }], rules: both };

test.each([
  ['both rules', on, undefined],
  ['no answer', null, 'unreadable'],
  ['no list', { ...on, rules: undefined }, 'unreadable'],
  ['a stopped firewall', { ...on, service: 'Stopped' }, 'firewall-off'],
  ['no profile', { ...on, profiles: [] }, 'firewall-off'],
  ['one profile off', { ...on, profiles: [{ enabled: 'True' }, { enabled: 'False' }] }, 'firewall-off'],
  ['the way in only', { ...on, rules: [rule('Inbound')] }, 'missing'],
  ['some addresses', { ...on, rules: [both[0], rule('Outbound', { remote: '10.0.0.0/8' })] }, 'missing'],
  ['another program', { ...on, rules: [both[0], rule('Outbound', { program: 'C:\\x.exe' })] }, 'missing'],
])('the engine is sealed only by both rules: %s', (_, reading, reason) => {
  expect(evaluateSeal(reading, PROGRAM)).toEqual(reason ? { ok: false, reason } : { ok: true });
});

test('the seal is read from what the system prints', async () => {
  // Each read takes the next answer, so the four must stand in the order of the calls below: three
  // reads, then the check.
  const answers = [
    { code: 5, stdout: '' },
    { code: 0, stdout: 'oh' },
    { code: 0, stdout: JSON.stringify({ ...on, rules: both[0], profiles: on.profiles[0] }) },
    { code: 0, stdout: JSON.stringify(on) },
  ];
  const logged: unknown[] = [];
  const seal = windowsSeal({
    product: 'Lumivex',
    program: PROGRAM,
    log: (...line) => logged.push(line),
    runner: { run: async () => answers.shift()!, runElevated: async (script) => script.includes(PROGRAM) },
  });
  const unreadable = { ok: false, reason: 'unreadable' };
  expect([await seal.read(), await seal.read(), await seal.read()]).toEqual([
    unreadable,
    unreadable,
    { ok: false, reason: 'missing' },
  ]);
  // setUp takes no answer from the list; it succeeds because the script contains the program's
  // path.
  expect([await seal.check(), await seal.setUp()]).toEqual([true, true]);
  // The third reading gave its rule as a bare object, yet one rule is counted, as it was put in a
  // list first.
  expect(logged).toEqual([
    ['seal-read-failed', { code: 5 }],
    ['seal-read-unparsed', {}],
    ['seal-read', { ok: 0, reason: 'missing', rules: 1 }],
    ['seal-read', { ok: 1, reason: 'none', rules: 2 }],
    ['seal-setup-ran', { ok: 1 }],
  ]);
});

test('a path stays a text in the script', () => {
  expect(literal("C:\\O'Brien\\‘x’; calc")).toBe("'C:\\O''Brien\\‘‘x’’; calc'");
  // The quote in the path is doubled and so doesn't end the text. Of the three at the end, two are
  // the path's last quote and one closes the literal.
  expect(setupScript('Lumivex', "C:\\a'; calc; '")).toContain("$program = 'C:\\a''; calc; '''");
});

test('only Windows has the seal, and a development run only when asked', () => {
  const engine = { packaged: false, binaryPath: PROGRAM };
  expect(engineSeal({ ...engine, packaged: true }, {}, 'linux')).toBeUndefined();
  expect(engineSeal(engine, {}, 'win32')).toBeUndefined();
  expect(engineSeal(engine, { LX_DEVICE_SEAL: '1' }, 'win32')).toBeDefined();
  expect(engineSeal({ ...engine, packaged: true }, {}, 'win32')).toBeDefined();
});

test.skipIf(process.platform === 'win32')('a script travels whole, and a failure is a code', async () => {
  // echo prints its arguments, the last of which is the encoded script. Umlauts, a space and
  // quotes would show any damage on the way.
  const { code, stdout } = await powershellRunner(5000, '/bin/echo').run('Größe "x"');
  const words = stdout.trim().split(' ');
  expect([code, Buffer.from(words.at(-1)!, 'base64').toString('utf16le')]).toEqual([0, 'Größe "x"']);
  expect((await powershellRunner(5000, '/bin/false').run('')).code).toBe(1);
  // A program that can't be started gives an error whose code is a text, which becomes 1.
  expect((await powershellRunner(5000, '/none').run('')).code).toBe(1);
  expect(await powershellRunner(5000, '/bin/false').runElevated('')).toBe(false);
});
