// In the person's own thread: what their computers found comes by itself, or is left to them.
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { TeammateThreadScreen } from '../screen/teammate-thread-screen.tsx';
import { threadInMemory } from '../screen/thread-place.ts';
import { ADA, candidate, HERE, opened, receivedAsk, sentAsk, target } from '../scripted/records.ts';
import { type ScriptedHost, scriptedHost } from '../scripted/scripted-host.ts';

/**
 * Shows the person's own thread with one ask in it. The ask goes in both as received and as sent,
 * tied by the same target id, and its offer is already opened under that id. Each test passes an
 * id of its own, because `takes` outlives a single test.
 */
async function show(id: string, files: string[], members?: Partial<TeammateHost>): Promise<ScriptedHost> {
  const r = receivedAsk(id, 'the lease', { scope: 'self', requesterDeviceId: HERE });
  const side = target(r.target.id, { ownerId: ADA.userId, ownerName: ADA.displayName });
  // The name serves as the ref too, which is why a call can be checked by file name. "pay" in it
  // makes the row sensitive: "Lease and payslip.pdf" is, "Lease.pdf" isn't.
  const rows = files.map((name) =>
    candidate(name, name, { sensitive: /pay/.test(name) ? ['pay' as never] : [] }),
  );
  const host = scriptedHost(
    {
      received: [r],
      sent: [sentAsk(id, 'the lease', { scope: 'self', targets: [side] })],
      offers: { [r.target.id]: opened(r, rows) },
    },
    members,
  );
  const place = threadInMemory();
  place.open('self', { asStep: false });
  await page.viewport(1000, 700);
  await render(
    <div style={{ height: 680 }}>
      <TeammateThreadScreen host={host} place={place} />
    </div>,
  );
  return host;
}

/**
 * A locator searches anew at each check, so it can be made before anything is rendered.
 */
const dock = page.getByTestId('teammate-dock');

// The calls are compared as a whole list, so a second take would fail the test just as a missing
// one would.
test('a file that is clearly meant is taken once, and nothing is asked', async () => {
  const host = await show('clear', ['Lease.pdf']);
  await expect.element(page.getByTestId('teammate-asked')).toMatchTextContent(/coming from Ada’s computer/);
  await expect.element(dock).not.toBeInTheDocument();
  expect(host.calls).toEqual([['decide', 'send', 'clear-target', 'Lease.pdf']]);
});

// The dock is awaited first: an empty list of calls proves little before the screen has settled.
test('a private one waits for the person', async () => {
  const host = await show('private', ['Lease and payslip.pdf']);
  await expect.element(dock).toBeVisible();
  await expect.element(page.getByTestId('teammate-asked')).toMatchTextContent(/only if you choose it/);
  expect(host.calls).toEqual([]);
});

test('what couldn’t be taken is left to the person', async () => {
  await show('failing', ['Lease.pdf'], { decide: () => Promise.reject(new Error('offline')) });
  await expect.element(dock).toBeVisible();
});
