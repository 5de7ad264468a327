import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { FolderPatch, FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { scriptedChain } from '../../settings/devices/chain/scripted-chain.ts';
import { WORKSPACE } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../thread/scripted/scripted-thread.tsx';
import { EMPTY_CONTEXT } from '../state/context.ts';
import { DevicesInRun } from './devices/devices-in-run.tsx';
import { DoneFolders } from './done/done-folders.tsx';
import { PlacesStep } from './places/share-places.tsx';
import { SendingStep } from './sending/sending-step.tsx';
import type { StepProps } from './step-page.tsx';

const folder = (name: string, indexed = 10): FolderRule => ({
  path: `/h/${name}`,
  name,
  mode: 'ask',
  audience: 'team',
  workspaceIds: [WORKSPACE],
  indexed,
  total: indexed,
  indexing: false,
  lastIndexedAt: null,
  error: null,
});

async function show(Step: (props: StepProps) => React.ReactNode, members: Partial<TeammateHost>) {
  const end = vi.fn();
  const t = translateStandalone;
  const team = { id: WORKSPACE, name: 'Harbour Studio', kind: 'STANDARD', enabled: true } as const;
  const workspaces = [{ ...team, autoSendAllowed: false, canChangeSettings: true }];
  const { unmount } = await render(
    <ScriptedThread host={scriptedHost({ workspaces }, members)}>
      {(env) => (
        <Step env={env} t={t} context={{ ...EMPTY_CONTEXT, runtime: 'desktop' }} end={end} onLater={() => {}} />
      )}
    </ScriptedThread>,
  );
  return Object.assign(end, { unmount });
}

const go = page.getByTestId('onboarding-go');

test('files go by themselves only from picked folders; “ask me first” takes back what was allowed before a failure', async () => {
  // Also where the browser stores nothing.
  const storing = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  onTestFinished(() => storing.mockRestore());
  const kept = new Map(['Invoices', 'Leases', 'Plans'].map((name) => [`/h/${name}`, folder(name)]));
  const changes: [string, FolderPatch][] = [];
  const allowed = vi.fn(async () => {});
  let isFailing = true;
  const end = await show(SendingStep, {
    folders: async () => [...kept.values()],
    setTeamAutoSend: allowed,
    async updateFolder(path, patch) {
      if (isFailing && path.endsWith('Plans')) throw new Error('gone');
      changes.push([path, patch]);
      kept.set(path, { ...kept.get(path)!, ...patch });
      return kept.get(path)!;
    },
  });
  await page.getByText('Send from some folders by itself').click();
  await expect.element(go).toBeDisabled();
  await page.getByRole('checkbox', { name: /Invoices/ }).click();
  await expect.element(page.getByText('This also allows it for Harbour Studio.')).toBeVisible();
  for (const name of [/Leases/, /Plans/]) await page.getByRole('checkbox', { name }).click();
  await go.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(allowed).toHaveBeenCalledWith(WORKSPACE, true);
  expect(end).not.toHaveBeenCalled();

  isFailing = false;
  await page.getByText('Ask me first').click();
  await go.click();
  await expect.poll(() => end.mock.calls.length).toBe(1);
  expect(changes).toEqual([
    ['/h/Invoices', { autoTeams: [WORKSPACE] }],
    ['/h/Leases', { autoTeams: [WORKSPACE] }],
    ['/h/Invoices', { autoTeams: [] }],
    ['/h/Leases', { autoTeams: [] }],
  ]);
});

test('whoever comes back to the step takes back with “ask me first” what they have allowed there', async () => {
  let kept = folder('Invoices');
  const members: Partial<TeammateHost> = {
    folders: async () => [kept],
    setTeamAutoSend: async () => {},
    async updateFolder(_path, patch) {
      kept = { ...kept, ...patch };
      return kept;
    },
  };
  const first = await show(SendingStep, members);
  await page.getByText('Send from some folders by itself').click();
  await page.getByRole('checkbox', { name: /Invoices/ }).click();
  await go.click();
  await expect.poll(() => first.mock.calls.length).toBe(1);
  expect(kept.autoTeams).toEqual([WORKSPACE]);
  await first.unmount();

  // The program was started anew meanwhile.
  const anew = new URL('./sending/sending-step.tsx?again', import.meta.url).href;
  const { SendingStep: Again } = (await import(/* @vite-ignore */ anew)) as { SendingStep: typeof SendingStep };
  const again = await show(Again, members);
  await expect.element(page.getByRole('checkbox', { name: /Invoices/ })).toBeChecked();
  await page.getByText('Ask me first').click();
  await go.click();
  await expect.poll(() => again.mock.calls.length).toBe(1);
  expect(kept.autoTeams).toEqual([]);
});

test('only what is ticked is shared, and with the team on the screen', async () => {
  const shared = vi.fn(async (path: string) => folder(path));
  const end = await show(PlacesStep, {
    suggestFolders: async () => [
      { path: '/h/Documents', name: 'Documents' },
      { path: '/h/Clients', name: 'Clients', place: 'clients' },
    ],
    shareSuggestedFolder: shared,
  });
  await expect.element(page.getByRole('checkbox', { name: 'Clients' })).toBeChecked();
  await go.click();
  await expect.poll(() => end.mock.calls).toEqual([[{ shared: 1 }]]);
  expect(shared.mock.calls).toEqual([['/h/Clients', { workspaceIds: [WORKSPACE] }]]);
});

test('whoever comes back to the folders shares none that they had left out, and can go on', async () => {
  const shared = vi.fn(async (path: string) => folder(path));
  const end = await show(PlacesStep, {
    folders: async () => [folder('Contracts')],
    suggestFolders: async () => [{ path: '/h/Clients', name: 'Clients', place: 'clients' }],
    shareSuggestedFolder: shared,
  });
  await expect.element(page.getByRole('checkbox', { name: 'Clients' })).not.toBeChecked();
  await expect.element(page.getByRole('checkbox', { name: 'Contracts' })).toBeChecked();
  await go.click();
  await expect.poll(() => end.mock.calls).toEqual([[{ shared: 1 }]]);
  expect(shared).not.toHaveBeenCalled();
});

test('a folder that can’t be shared is said, and the others are shared once', async () => {
  const shared = vi.fn(async (path: string) => {
    if (path.endsWith('Clients')) throw new Error('gone');
    return folder(path);
  });
  const end = await show(PlacesStep, {
    suggestFolders: async () => [
      { path: '/h/Contracts', name: 'Contracts', place: 'contracts' },
      { path: '/h/Clients', name: 'Clients', place: 'clients' },
    ],
    shareSuggestedFolder: shared,
  });
  await expect.element(page.getByRole('checkbox', { name: 'Clients' })).toBeChecked();
  await go.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(end).not.toHaveBeenCalled();
  await expect.element(page.getByRole('checkbox', { name: 'Clients' })).not.toBeChecked();
  await go.click();
  await expect.poll(() => end.mock.calls).toEqual([[{ shared: 1 }]]);
  expect(shared).toHaveBeenCalledTimes(2);
});

test('six folders are named, and the files of all are counted', async () => {
  const folders = Array.from({ length: 8 }, (_, at) => folder(`Folder ${at}`, 1000));
  await render(<DoneFolders folders={folders} locale="en" t={translateStandalone} />);
  expect(page.getByRole('listitem').elements()).toHaveLength(6);
  await expect.element(page.getByRole('status')).toHaveTextContent('8,000 files in all');
});

test('a phone is added in the first run; a computer that can’t add any goes past the step', async () => {
  const chain = scriptedChain();
  const end = await show(DevicesInRun, { deviceChain: () => chain });
  await page.getByTestId('add-pick').click();
  await page.getByRole('radio').first().click();
  await page.getByTestId('add-confirm').click();
  await expect.element(page.getByRole('heading', { name: /one of your devices now/ })).toBeVisible();
  expect(end).not.toHaveBeenCalled();
  // It has the keyboard by then.
  await expect.element(page.getByRole('button', { name: 'Continue' })).toHaveFocus();
  await page.getByRole('button', { name: 'Continue' }).click();
  expect(end).toHaveBeenCalledOnce();

  const past = await show(DevicesInRun, { deviceChain: () => scriptedChain({ status: 'not-joined' }) });
  await expect.poll(() => past.mock.calls.length).toBe(1);
});
