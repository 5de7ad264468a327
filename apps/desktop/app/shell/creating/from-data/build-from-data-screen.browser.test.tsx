import { expect, onTestFinished, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { forgetBuiltRequest } from '../../../create/composer/request-recall.ts';
import { BuildFromDataScreen } from './build-from-data-screen.tsx';

test('what was written about collected data is there again after a press beside the dialog, until it is built', async () => {
  onTestFinished(() => sessionStorage.clear());
  const field = async (publicId: string) => {
    const screen = await render(
      <BuildFromDataScreen about={{ publicId, summary: 'Monday, 3' }} onClose={() => {}} />,
    );
    return { box: screen.getByRole('textbox'), close: () => screen.unmount() };
  };
  const first = await field('d1');
  await first.box.fill('A poster');
  await first.close();
  const other = await field('d2');
  await expect.element(other.box).toHaveValue('');
  await other.close();
  const again = await field('d1');
  await expect.element(again.box).toHaveValue('A poster');
  await again.close();
  forgetBuiltRequest('A poster');
  await expect.element((await field('d1')).box).toHaveValue('');
});
