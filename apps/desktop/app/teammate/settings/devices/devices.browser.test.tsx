/*
 * Drives the device screens in a real browser page: signing out and renaming in the settings, then
 * adding, joining and removing in the sheets of the device chain. Scripted hosts and chains stand
 * in for the services, and each test overrides just the answers it is about. The checks read both
 * what the person sees and the list of calls that the script has recorded, where order and number
 * matter.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { device, HERE } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';
import { AddDeviceDoor } from './chain/add-device-door.tsx';
import { MyDevicesSheet } from './chain/chain-sheet.tsx';
import { scriptedChain } from './chain/scripted-chain.ts';

/**
 * Offline and last seen in 2020, so it counts as old on whatever day the tests run.
 */
const old = (id: string, name: string) =>
  device(id, name, { kind: 'client', platform: 'web', online: false, lastSeenAt: '2020-01-01T00:00:00Z' });
const HERE_DEVICE = device(HERE, 'Chrome', { kind: 'client', platform: 'web' });

test('three old browsers are signed out in one go; the one that refuses is told of, and the others are gone', async () => {
  const host = scriptedHost();
  // Only the second of three refuses, which shows that the third is still tried after a failure.
  const signOutDevice = vi.fn(async (id: string) => {
    if (id === 'b') throw Object.assign(new Error('no'), { status: 500 });
  });
  const devices = [HERE_DEVICE, old('a', 'Edge'), old('b', 'Firefox'), old('c', 'Safari')];
  await render(<ScriptedSettings host={host} sa={{ devices, signOutDevice }} steps={['settings:devices']} />);
  await expect.element(page.getByTestId('device-row')).toMatchTextContent(/Chrome.*This browser/);
  await page.getByTestId('devices-older').click();
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Sign out 3 old devices?');
  await page.getByTestId('devices-sign-out').click();
  await expect
    .poll(() => host.calls)
    .toContainEqual(['say', '2 signed out; 1 couldn’t be. Try again in a moment.']);
  // Each id is asked for once and in the order of the list, the refused one included.
  expect(signOutDevice.mock.calls.flat()).toEqual(['a', 'b', 'c']);
  // The question closes even though one sign-out failed, and it does so after the message.
  expect(host.calls.at(-1)).toEqual(['back']);
});

test('a sign-out that ends after its question was left takes no other sheet away', async () => {
  const host = scriptedHost();
  // Held open by hand, so that the person can leave the question while the sign-out is still
  // running.
  const answer = Promise.withResolvers<void>();
  const sa = { devices: [HERE_DEVICE, old('a', 'Edge')], signOutDevice: () => answer.promise };
  await render(<ScriptedSettings host={host} sa={sa} steps={['settings:devices', 'confirm-group:a']} />);
  await page.getByTestId('devices-sign-out').click();
  // Leaving the question is the one step back that this test expects.
  await page.getByRole('button', { name: 'Keep it' }).click();
  answer.resolve();
  await expect.poll(() => host.calls).toContainEqual(['say', 'Edge is signed out']);
  await expect.element(page.getByTestId('device-row').first()).toBeVisible();
  // A second 'back', sent when the late answer arrives, would close the list that the person has
  // returned to.
  expect(host.calls.filter(([what]) => what === 'back')).toHaveLength(1);
});

// The step names an id that isn't in the list, as when the device was signed out elsewhere while
// the question was on its way.
test('a device that went meanwhile leaves nothing to confirm', async () => {
  const devices = [HERE_DEVICE];
  await render(<ScriptedSettings host={scriptedHost()} sa={{ devices }} steps={['confirm-group:gone']} />);
  await expect.element(page.getByText('That’s signed out already.')).toBeVisible();
});

test('a name that can’t be saved stays in the field', async () => {
  // Every write of the settings is rejected, so the rename takes its failing path.
  const host = scriptedHost({}, { setSettings: () => Promise.reject(new Error('no line')) });
  await render(<ScriptedSettings host={host} sa={{ devices: [HERE_DEVICE] }} steps={['settings:devices']} />);
  await page.getByRole('button', { name: 'Rename Chrome' }).click();
  const field = page.getByLabelText('Name of this device');
  await expect.element(field).toHaveFocus();
  await field.fill('Kitchen');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => host.calls).toContainEqual(['say', 'That couldn’t be saved. Try again.']);
  // The hook itself falls back to the old name on failure; the form has to put "Kitchen" back, and
  // the focus with it.
  await expect.element(field).toHaveValue('Kitchen');
  await expect.element(field).toHaveFocus();
  // Blank text isn't sent: the form counts it as unchanged and closes, which is why the focus
  // lands on the rename button although saving still fails.
  await field.fill('  ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Rename Chrome' })).toHaveFocus();
});

test('a phone is added once its code was compared and the person has said what it is', async () => {
  const chain = scriptedChain();
  const onAdded = vi.fn();
  await render(<AddDeviceDoor chain={chain} onAdded={onAdded} />);
  await page.getByTestId('add-device-door').click();
  await page.getByTestId('add-pick').click();
  await expect.element(page.getByTestId('add-code')).toHaveTextContent('482913');
  const add = page.getByTestId('add-confirm');
  // The code alone isn't enough to go on; the person must also pick a kind.
  await expect.element(add).toBeDisabled();
  // A wrong pick on purpose: the scripted device says that it is a phone, so the mismatch has to
  // be pointed out.
  await page.getByLabelText('A browser').click();
  await expect.element(page.getByText(/It says that it’s a phone/)).toBeVisible();
  await page.getByLabelText('A phone or tablet').click();
  await add.click();
  await expect.element(page.getByText('Ada’s phone is one of your devices now.')).toBeVisible();
  // The whole record is compared, so the wrong pick before must not have sent anything.
  expect(chain.calls).toEqual([['confirm', 'waits', 'phone']]);
  expect(onAdded).toHaveBeenCalledOnce();
});

test('a device whose keys aren’t those that it had promised is refused at once', async () => {
  // The scripted check of the code answers 'bad', and the sheet must show an alert in place of a
  // code to compare.
  const chain = scriptedChain({}, {}, { codeOf: async () => 'bad' });
  await render(<MyDevicesSheet chain={chain} here={false} adding onClose={() => {}} />);
  await page.getByTestId('add-pick').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('That didn’t work. Try it once more.');
});

test('this device joins only after the person has said that the codes are the same', async () => {
  const confirm = vi.fn(async () => 'joined' as const);
  // The scripted view reads this variable at each call, so the test can change the standing of the
  // device halfway.
  let status: 'not-joined' | 'member' = 'not-joined';
  const chain = scriptedChain(
    {},
    {
      self: 'browser',
      view: async () => ({ status, devices: [], reset: null }),
      joinByCode: async () => ({ code: async () => '117305', confirm }),
    },
  );
  const onJoined = vi.fn();
  await render(<MyDevicesSheet chain={chain} here={false} adding onClose={() => {}} onJoined={onJoined} />);
  await page.getByTestId('my-devices-join').click();
  await expect.element(page.getByTestId('join-code')).toHaveTextContent('117305');
  // Showing the code must not confirm it; that waits for the person's click.
  expect(confirm).not.toHaveBeenCalled();
  // Set before the click, so that a view read after the confirmation already finds a member.
  status = 'member';
  await page.getByTestId('join-same').click();
  await expect.poll(() => onJoined.mock.calls.length).toBe(1);
});

test('this device joins by a code of its own, which the person takes to the computer', async () => {
  // Both variables are read anew at each poll and each view, and stand for what the other computer
  // has done so far.
  let outcome: 'waiting' | 'joined' = 'waiting';
  let status: 'not-joined' | 'member' = 'not-joined';
  const chain = scriptedChain(
    {},
    {
      self: 'browser',
      view: async () => ({ status, devices: [], reset: null }),
      joinShowQr: async () => ({ qr: 'lxpair:tab', poll: async () => outcome }),
    },
  );
  const onJoined = vi.fn();
  await render(<MyDevicesSheet chain={chain} here={false} adding onClose={() => {}} onJoined={onJoined} />);
  await page.getByTestId('my-devices-show').click();
  await expect.element(page.getByRole('img', { name: 'Code of this device' })).toBeVisible();
  await expect.element(page.getByTestId('join-copy')).toBeVisible();
  // While the poll answers 'waiting', showing the code must not count as having joined.
  expect(onJoined).not.toHaveBeenCalled();
  // Changed together, so that no poll finds the device joined while the view still denies it. No
  // click follows: the sheet has to notice by itself.
  [outcome, status] = ['joined', 'member'];
  await expect.poll(() => onJoined.mock.calls.length).toBe(1);
});

test('whoever takes out the device in front of them keeps what it has added; of another one they choose', async () => {
  // Taken from the scripted chain's own view, so that the ids match those the sheet will list: the
  // first is the device in use, the second the one it has added.
  const [here, other] = (await scriptedChain().view()).devices;
  const chain = scriptedChain({}, { addedBy: (id) => (id === here!.deviceId ? [other!] : []) });
  await render(<MyDevicesSheet chain={chain} here={false} onClose={() => {}} />);
  await page.getByRole('button', { name: 'Remove Ada’s MacBook?' }).click();
  await expect.element(page.getByText(/That’s this device/)).toBeVisible();
  await page.getByTestId('my-devices-remove').click();
  // The added device goes along in the call without the person having been asked about it.
  await expect.poll(() => chain.calls).toEqual([['remove', 'mac', ['chrome']]]);
});

test('nobody is asked to remove a device while what it has added isn’t known', async () => {
  // What the device has added can't be read, so the question would leave out a consequence; the
  // sheet shows the error and offers no button.
  const chain = scriptedChain({}, { addedBy: () => Promise.reject(new Error('no line')) });
  await render(<MyDevicesSheet chain={chain} here={false} removeId="chrome" onClose={() => {}} />);
  await expect.element(page.getByText('It couldn’t be removed. Try again in a moment.')).toBeVisible();
  await expect.element(page.getByTestId('my-devices-remove')).not.toBeInTheDocument();
});

test('a device that can’t be removed stays in question', async () => {
  // The removal itself fails here, after the question was answered.
  const chain = scriptedChain({}, { remove: () => Promise.reject(new Error('HEAD_MOVED')) });
  await render(<MyDevicesSheet chain={chain} here={false} removeId="chrome" onClose={() => {}} />);
  await page.getByTestId('my-devices-remove').click();
  await expect.element(page.getByText('It couldn’t be removed. Try again in a moment.')).toBeVisible();
  // The heading is still that of the question, so the person can try again from where they are.
  await expect.element(page.getByRole('heading', { name: 'Remove Chrome on Windows?' })).toBeVisible();
});

test('the person reads what their devices have done with their files, the newest first', async () => {
  await render(<MyDevicesSheet chain={scriptedChain()} here={false} onClose={() => {}} />);
  const did = page.getByTestId('device-did');
  // First and last entry are checked by position, because the order is what is being tested.
  await expect
    .element(did.first().getByText('Another device got “Lease.pdf” from Ada’s MacBook'))
    .toBeVisible();
  await expect.element(did.last().getByText('Chrome on Windows searched your files: 3 found')).toBeVisible();
});
