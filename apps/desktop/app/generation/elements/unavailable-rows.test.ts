/*
 * Checks what happens in Private Mode to a row whose element can't be made now: either the missing
 * model is offered or the call is refused. Private Mode, its setup and the installed packs are
 * mocked, while the routes and the gate are real, so the cases go through the same decisions as
 * the app. Both outcomes write to one list, which shows that exactly one of them came about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setPrivateBlockedHandler } from '../../core/ai/ai-gate.ts';
import { routesOf, setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';
import { openPrivateSetup } from '../../core/private-mode/setup-request.ts';
import { readPrivateSetup } from '../../core/private-mode/setup-state.ts';
import { guardRow } from './unavailable-rows.ts';

vi.mock('../../core/private-mode/private-ai.ts');
vi.mock('../../core/private-mode/setup-request.ts');
// Spied on, not replaced: what isn't mocked below keeps its real code.
vi.mock('../../core/private-mode/setup-state.ts', { spy: true });

const told: string[] = [];

beforeEach(() => {
  vi.mocked(privateAiAvailable).mockReturnValue(true);
  vi.mocked(isPrivateAi).mockReturnValue(true);
  vi.mocked(openPrivateSetup).mockImplementation(async (pack) => {
    told.push(`offers ${pack}`);
    // The person has not set the pack up.
    return false;
  });
  // Both packs can be had but aren't installed.
  const packs = ['pictures', 'audio'].map((id) => ({ id, state: { state: 'available' } }));
  vi.mocked(readPrivateSetup).mockResolvedValue({ packs } as never);
  setPrivateBlockedHandler(({ callId }) => told.push(`refuses ${callId}`));
});
afterEach(() => {
  told.length = 0;
  setPrivateBlockedHandler(null);
  // Takes the mocked results back too, so beforeEach has to set them again.
  vi.resetAllMocks();
});

test.each([
  ['a picture', { kind: 'image', source: 'generate' }, {}, 'offers pictures'],
  ['a narration', { kind: 'audio', source: 'narration' }, {}, 'offers audio'],
  ['a picture from the web', { kind: 'image', source: 'search' }, {}, 'refuses element-create.image.search'],
  // What it needs first is the model that writes.
  ['a picture', { kind: 'image', source: 'generate' }, { installed: false }, 'refuses image-gen.draw'],
  ['a picture', { kind: 'image', source: 'generate' }, { pictures: 'ready' }, undefined],
])('in Private Mode, whoever wants %s is led to what it lacks', async (_, row, status, expected) => {
  // Each case changes only what differs from a computer that can write but neither draw nor speak.
  const engines = { pictures: 'none', speech: 'none', installed: true, ready: true, ...status };
  setDeviceRoutes(routesOf(engines as never));
  // True means refused, so only the case with pictures ready expects false.
  expect(guardRow(row)).toBe(expected !== undefined);
  // The offer is made without being awaited by guardRow, so its line may come a little later.
  await vi.waitFor(() => expect(told).toEqual(expected ? [expected] : []));
});
