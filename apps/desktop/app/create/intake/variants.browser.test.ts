/*
 * Runs both loaders against a stubbed fetch and the real localStorage, to show which source wins:
 * the device, then what was kept, then the service.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  AUTO_BUILD_OVERRIDE_KEY,
  CONFIRM_OVERRIDE_KEY,
  loadIntakeAutoBuildVariant,
  loadIntakeConfirmVariant,
} from './variants.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  // An override left by one row would win over the service's answer in the next.
  localStorage.clear();
});

test.each([
  ['control', 'skip', 'confirm', 'skip'],
  [null, 'tea', null, null],
  [undefined, undefined, 'confirm', null],
])(
  'the service says %s and %s: %s, %s',
  async (intakeConfirmVariant, intakeAutoBuildVariant, confirm, autoBuild) => {
    // The kept answers outlive a row, so each row needs a person of its own: 'control', 'null' and
    // 'undefined'.
    const userId = `${intakeConfirmVariant}`;
    vi.stubGlobal('fetch', async () => Response.json({ intakeConfirmVariant, intakeAutoBuildVariant }));
    const read = async () => [await loadIntakeConfirmVariant(userId), await loadIntakeAutoBuildVariant(userId)];
    expect(await read()).toEqual([confirm, autoBuild]);
    // The 'skip' of the first row can now come only from what was kept, as a failed request gives
    // null.
    vi.stubGlobal('fetch', () => expect.fail('asked twice'));
    expect(await read()).toEqual([confirm, autoBuild]);
    localStorage.setItem(CONFIRM_OVERRIDE_KEY, 'control');
    localStorage.setItem(AUTO_BUILD_OVERRIDE_KEY, 'control');
    expect(await read()).toEqual(['control', 'control']);
  },
);

test('without an answer all is asked and confirmed, and the service is asked again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => new Response(null, { status: 500 }));
  expect([await loadIntakeConfirmVariant('x'), await loadIntakeAutoBuildVariant('x')]).toEqual([
    'confirm',
    null,
  ]);
  // Same person as before: a kept 'confirm' would come back here instead of null.
  vi.stubGlobal('fetch', async () =>
    Response.json({ intakeConfirmVariant: null, intakeAutoBuildVariant: 'skip' }),
  );
  expect([await loadIntakeConfirmVariant('x'), await loadIntakeAutoBuildVariant('x')]).toEqual([null, 'skip']);
});
