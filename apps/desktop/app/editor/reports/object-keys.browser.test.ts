import { expect, test, vi } from 'vitest';
import type { SendToFrame } from '../frame/frame-target.ts';
import { takeFrameReport } from './frame-reports.ts';
import { installMirroredKeys } from './object-keys.ts';

test('keys on a bar are meant for the selected objects, those in an open dialog and over a drawing are not', () => {
  const send = vi.fn();
  const end = installMirroredKeys(() => true, send as SendToFrame);
  document.body.innerHTML = '<button id="bar">Bold</button>';
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Quay');
  const press = (key: string, on = 'bar') => {
    const how = { bubbles: true, cancelable: true };
    const place = document.getElementById(on)!;
    place.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey: true, ...how }));
    if (key === 'v') place.dispatchEvent(new ClipboardEvent('paste', { clipboardData, ...how }));
  };

  press('c');
  takeFrameReport('element-selected', {});
  press('c');
  takeFrameReport('doc:draw-mode', { editing: true });
  press('c');
  takeFrameReport('doc:draw-mode', { editing: false });
  document.body.insertAdjacentHTML('beforeend', '<div aria-modal="true"><button id="ok">OK</button></div>');
  press('v', 'ok');
  document.querySelector('[aria-modal]')!.remove();
  press('v');
  // The list of slides takes slides itself.
  document.body.addEventListener('paste', (event) => event.preventDefault(), { once: true });
  press('v');
  end();
  press('v');
  expect(send.mock.calls).toEqual([
    ['object-key', 'copy'],
    ['object-key', 'paste', { texts: { 'text/plain': 'Quay' }, files: [] }],
  ]);
});
