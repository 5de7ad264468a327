// What the person is told when Vyr can't answer privately, and what each way out does.
import { afterEach, expect, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { showPrivateUnavailable } from '../../core/ai/ai-gate.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { setPrivateAi } from '../../core/private-mode/private-ai.ts';
import { openPrivateSetup } from '../../core/private-mode/setup-request.ts';
import { readPrivateSetup } from '../../core/private-mode/setup-state.ts';
import { refreshDeviceModelReady } from '../../core/private-mode/switch.ts';
import { PrivateDoors } from './private-doors.tsx';

// With `spy` the modules keep their own code, and a test replaces only the functions whose answers
// it sets.
vi.mock('../../core/host/host.ts', { spy: true });
vi.mock('../../core/private-mode/private-ai.ts', { spy: true });
vi.mock('../../core/private-mode/setup-request.ts', { spy: true });
vi.mock('../../core/private-mode/setup-state.ts', { spy: true });
vi.mock('../../core/private-mode/switch.ts', { spy: true });

afterEach(async () => {
  // The dialog goes first, so that its effects end while the answers are still in place.
  await cleanup();
  vi.resetAllMocks();
});

// The last number is how often the blocked action runs again. Merely closing the dialog gives
// none. In the last row it takes both a finished set-up and a model that is ready.
test.each([
  ['on this computer', { local: true }, 'Not on this computer', 'OK', 0],
  ['in the main window', {}, 'This needs the service', 'Use the service', 1],
  ['while the model starts', { starting: true, isReady: true }, 'Vyr is getting ready', 'Go on', 1],
  ['without a model', { model: 'available', isReady: true }, 'Vyr isn’t on this computer yet', 'Get it', 1],
] as const)('%s', async (_, state, title, action, retries) => {
  // A row names only what differs from the usual: the main window, a model that is installed,
  // nothing starting and nothing ready.
  const {
    local = false,
    starting = false,
    isReady = false,
    model = 'installed',
  } = { ...state } as {
    local?: boolean;
    starting?: boolean;
    isReady?: boolean;
    model?: string;
  };
  vi.mocked(isLocalContext).mockReturnValue(local);
  // "available" means that the model could be fetched but isn't there, and this alone makes the
  // dialog offer the set-up.
  vi.mocked(readPrivateSetup).mockResolvedValue({ packs: [{ id: 'text', state: { state: model } }] } as never);
  vi.mocked(refreshDeviceModelReady).mockResolvedValue(isReady);
  vi.mocked(openPrivateSetup).mockResolvedValue(true);
  vi.mocked(setPrivateAi).mockResolvedValue();
  const page = await render(<PrivateDoors />);
  const retry = vi.fn();
  showPrivateUnavailable('doc.define', { starting, retry });
  const dialog = page.getByRole('dialog', { name: title });
  // One Enter too many hands nothing to the service.
  if (action === 'Use the service')
    await expect.element(dialog.getByRole('button', { name: 'Not now' })).toHaveFocus();
  await dialog.getByRole('button', { name: action }).click();
  // Polled, because the retry comes after promises that the click doesn't wait for.
  await expect.poll(() => retry.mock.calls.length).toBe(retries);
  // Only the way to the service may switch the private mode off, and it does so once.
  expect(vi.mocked(setPrivateAi).mock.calls).toEqual(action === 'Use the service' ? [[false]] : []);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
