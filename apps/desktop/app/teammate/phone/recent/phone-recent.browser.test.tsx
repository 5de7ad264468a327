/*
 * Mounts the phone's row of recent files in a browser page and clicks through it as a person
 * would. `entry` makes the files, and `show` renders the row around a scripted host with spied
 * callbacks, so that a test can check both the page and the calls that its clicks caused. The
 * tests follow a file that opens in the page, one that has to fall back to its thread, and an
 * empty list.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { translateStandalone } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { PreviewProvider } from '../../thread/previews/use-received-preview.tsx';
import { receivedFile } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { PhoneRecent2 } from './phone-recent.tsx';
import { kindOf, type RecentFile } from './recent-files.ts';

function entry(name: string, more: Partial<ReceivedFile> = {}): RecentFile {
  const file = receivedFile(name, name, more);
  const from = { fromId: 'ben', fromName: 'Ben Okafor', at: 1 };
  // The name also serves as delivery and ask id. Files shown together need different names, since
  // the row uses the delivery id as its key.
  return { ...from, deliveryId: name, askId: name, name, kind: kindOf(name, file.type), url: null, file };
}

async function show(files: RecentFile[], members: Partial<TeammateHost> = {}) {
  // `onSave` rejects whenever it is called, so a click on Save takes the failing path.
  const [onOpenThread, onSave, say] = [vi.fn(), vi.fn(async () => Promise.reject(new Error('full'))), vi.fn()];
  const host = scriptedHost({}, members);
  await render(
    <I18nProvider>
      <PreviewProvider hostKey={host}>
        <PhoneRecent2 {...{ files, host, onOpenThread, onSave, say }} t={translateStandalone} />
      </PreviewProvider>
    </I18nProvider>,
  );
  return { onOpenThread, onSave, say };
}

const tile = () => page.getByTestId('teammate-phone-recent-tile');

test('a tile shows what is in the file, and opens it; saving that fails is told', async () => {
  const { onOpenThread, say } = await show([entry('Lease.txt')]);
  await expect
    .element(page.getByTestId('teammate-phone-recent-face'))
    .toMatchTextContent(/What Lease.txt says/);
  await expect.element(tile()).toHaveAccessibleName('Look at Lease.txt from Ben');
  await tile().click();
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  // Polled, since the rejection is handled some time after the click.
  await expect.poll(() => say.mock.calls.length).toBe(1);
  // The peek closes before the saving starts, and a failure doesn't bring it back.
  expect(page.getByRole('dialog').query()).toBeNull();
  expect(onOpenThread).not.toHaveBeenCalled();
  await page.getByTestId('teammate-phone-recent-from').click();
  expect(onOpenThread).toHaveBeenCalledOnce();
});

test('what can’t be drawn opens its thread; what only the system shows is shown by it', async () => {
  const { onOpenThread } = await show([entry('all.zip', { type: 'application/zip' })]);
  await tile().click();
  // The peek is loaded lazily and decides in an effect, so the thread isn't opened within the
  // click itself.
  await expect.poll(() => onOpenThread.mock.calls.length).toBe(1);
});

test('without files there is no row', async () => {
  await show([]);
  expect(page.getByTestId('teammate-phone-recent').query()).toBeNull();
});
