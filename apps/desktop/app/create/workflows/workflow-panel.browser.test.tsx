// A person in a workflow, with the service's answers and its socket played by hand.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { AwaitPayload, FormField, RunEvent, RunRead } from '#shared/service/workflows.ts';
import '../../core/kit/look.css';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { closeOverlay, openOverlays } from '../../core/overlays/open-overlays.ts';
import { getRun, respondToStep, subscribeToRun } from './client.ts';
import { WorkflowPanel } from './workflow-panel.tsx';

// Vitest lifts this above the imports, so the panel gets the same mocked functions that the tests
// steer.
vi.mock('./client.ts');

/**
 * Both are prompts by definition; a test that wants another widget names its kind in the payload.
 */
const STEPS = [
  { id: 'name', kind: 'prompt', title: 'Which name?' },
  { id: 'sure', kind: 'prompt', title: 'Sure?' },
];
/**
 * One reading of the run. A null payload means that the service is at work on the step; `more`
 * comes last and can replace the status, as OVER does.
 */
const at = (currentStepId: string | null, awaitPayload: AwaitPayload | null, more: object = {}): RunRead => ({
  run: { id: 'r', title: 'Stalls', status: 'PAUSED', currentStepId, awaitPayload, ...more },
  definition: { steps: STEPS },
  events: [],
});
const OVER = at(null, null, { status: 'DONE', outcome: 'It is open.' });

/**
 * Filled when the panel subscribes: `tell` plays an event of the run, and `hears` holds the
 * listeners for the connection by name, such as 'connect'.
 */
let tell: (event: RunEvent) => void;
let hears: Record<string, (reason?: string) => void>;
const disconnect = vi.fn();
const onTerminal = vi.fn();
const panel = () => <WorkflowPanel runId="r" onTerminal={onTerminal} onClose={() => {}} />;
const text = () => document.querySelector('[role=dialog]')?.textContent ?? '';

beforeEach(() => {
  // Also drops implementations and queued one-time answers, so the defaults below have to be set
  // after it.
  vi.resetAllMocks();
  // The tests share the run 'r' and its step ids, and with them the keys of kept answers; text
  // typed in one would turn up in the next.
  sessionStorage.clear();
  hears = {};
  vi.mocked(subscribeToRun).mockImplementation((_, hear) => {
    tell = hear;
    const on = (event: string, act: () => void) => (hears[event] = act);
    return { on, disconnect, active: true } as never;
  });
  vi.mocked(respondToStep).mockResolvedValue({ ok: true });
});
afterEach(() => cleanup());

test('answers lead from step to step; one that is refused stays in its field', async () => {
  vi.mocked(getRun).mockResolvedValue(at('name', { defaultValue: ' Old', isReplay: true }));
  // Refuses only the first answer; the second Enter gets the default { ok: true }.
  vi.mocked(respondToStep).mockResolvedValueOnce({ ok: false, error: 'Not now' });
  const screen = await render(panel());
  await screen.getByRole('textbox').fill('  ');
  await expect.element(screen.getByRole('button', { name: 'Send' })).toBeDisabled();
  await screen.getByRole('textbox').fill(' Fair ');
  await userEvent.keyboard('{Enter}');
  // The spaces are still there, though the text was trimmed to see whether it is blank.
  expect(respondToStep).toHaveBeenCalledExactlyOnceWith('r', 'name', ' Fair ');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Not now');
  await expect.element(screen.getByRole('textbox')).toHaveValue(' Fair ');

  // Set before the answer goes out, because the panel reads the run again as soon as an answer is
  // accepted.
  vi.mocked(getRun).mockResolvedValue(at('sure', { kind: 'confirm', noLabel: 'Never' }));
  await userEvent.keyboard('{Enter}');
  // The focus has moved to the first control of the new question, with no click in between.
  await expect.poll(() => document.activeElement?.textContent).toBe('Yes');
  expect(text()).not.toContain('Skip');
  vi.mocked(getRun).mockResolvedValue(OVER);
  await screen.getByRole('button', { name: 'Never' }).click();
  expect(respondToStep).toHaveBeenLastCalledWith('r', 'sure', 'no');
  await expect.poll(text).toContain('It is open.');
  expect(onTerminal).toHaveBeenCalledExactlyOnceWith('DONE', 'It is open.');
});

test('the next question is answered, though the answer to the last one is still on its way', async () => {
  // The first reading asks for the name, every later one asks the second question.
  vi.mocked(getRun).mockResolvedValueOnce(at('name', {})).mockResolvedValue(at('sure', {}));
  // Never settles, so only the event below can bring the panel to the next step.
  vi.mocked(respondToStep).mockReturnValueOnce(new Promise(() => {}));
  const screen = await render(panel());
  await screen.getByRole('textbox').fill('Fair');
  await userEvent.keyboard('{Enter}');
  tell({ kind: 'STEP_COMPLETED' });
  // Waits for the second question; otherwise the text could land in the field of the first.
  await screen.getByRole('heading', { name: 'Sure?' }).click();
  await screen.getByRole('textbox').fill('Yes');
  await userEvent.keyboard('{Enter}');
  expect(respondToStep).toHaveBeenLastCalledWith('r', 'sure', 'Yes');
});

test('what was typed is still there after the panel was closed', async () => {
  vi.mocked(getRun).mockResolvedValue(at('name', {}));
  const screen = await render(panel());
  await screen.getByRole('textbox').fill('A long name');
  // Unmounts the panel, which has to let go of its subscription; the text survives in the session
  // storage.
  await cleanup();
  expect(disconnect).toHaveBeenCalledOnce();
  await render(panel());
  await expect.element(page.getByRole('textbox')).toHaveValue('A long name');
});

test('an end that was missed is found at the next connection, and told once; a late answer undoes nothing', async () => {
  let answerLate = (_: RunRead) => {};
  // Three kinds of reading in order: the first finds the service at work, the second hangs until
  // the test releases it, and all after that find the end.
  vi.mocked(getRun)
    .mockResolvedValueOnce(at('name', null))
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
    .mockResolvedValue(OVER);
  await render(panel());
  await expect.poll(text).toContain('Working on it');
  // Starts the reading that hangs. The connection then starts a third, which overtakes it and
  // brings the end.
  tell({ kind: 'STEP_COMPLETED' });
  hears.connect!();
  await expect.poll(text).toContain('It is open.');
  // The overtaken reading comes back with the old state and must not reopen the run.
  answerLate(at('name', null));
  tell({ kind: 'RUN_COMPLETED' });
  // The start, the step's event, the connection and the run's event make four. Waiting for the
  // last one proves that the end was read twice and still told once.
  await expect.poll(() => vi.mocked(getRun).mock.calls.length).toBe(4);
  await expect.poll(text).toContain('It is open.');
  expect(onTerminal).toHaveBeenCalledOnce();
});

test('a run that can’t be read says why, and is read again', async () => {
  vi.mocked(getRun).mockRejectedValueOnce(new Error('No such run')).mockResolvedValue(at('name', null));
  const screen = await render(panel());
  await expect.poll(text).toContain('No such run');
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(text).toContain('Working on it');
});

test('a form answers all its fields, a report shows its marks, and a screen of the app counts when it closes', async () => {
  const fields: FormField[] = [
    { name: 'price', label: 'Price', type: 'number', defaultValue: '25' },
    { name: 'power', label: 'Power', type: 'select', options: [{ value: 'all', label: 'All' }] },
    { name: 'remind', label: 'Remind', type: 'checkbox' },
  ];
  vi.mocked(getRun).mockResolvedValue(at('name', { kind: 'form', fields }));
  const screen = await render(panel());
  await screen.getByRole('checkbox').click();
  const checks = ['pass', 'warn', 'error'].map((severity) => ({
    severity,
    taskName: 'Price',
    message: severity,
  }));
  vi.mocked(getRun).mockResolvedValue(
    at('sure', { kind: 'verify-prompt', report: { summary: 'Look', checks } }),
  );
  await screen.getByRole('button', { name: 'Send' }).click();
  // Only the checkbox was touched: the price comes from its default, the power from the first
  // option.
  expect(respondToStep).toHaveBeenLastCalledWith('r', 'name', { price: '25', power: 'all', remind: true });
  await expect.poll(text).toContain('✓ Price: pass⚠ Price: warn✗ Price: error');

  // Without this registration the button would answer 'done' at once and open nothing.
  installOverlayScreens({ look: () => null });
  vi.mocked(getRun).mockResolvedValue(at('name', { kind: 'component', overlay: 'look', label: 'Choose' }));
  await screen.getByRole('button', { name: 'Fix and retry' }).click();
  expect(respondToStep).toHaveBeenLastCalledWith('r', 'sure', 'fix');
  await screen.getByRole('button', { name: 'Choose' }).click();
  expect(openOverlays.get().has('look')).toBe(true);
  // The panel steps aside while the screen it asked for is open.
  await expect.poll(text).toBe('');
  // The answer arrives although the widget that opened the screen was unmounted meanwhile.
  closeOverlay('look');
  await expect.poll(() => vi.mocked(respondToStep).mock.lastCall).toEqual(['r', 'name', 'done']);
});
