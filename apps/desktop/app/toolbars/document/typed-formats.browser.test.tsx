/*
 * Runs the size field and the spacing form in a browser and checks that a value goes out only if
 * it was typed, even where the field already shows one. Mocks stand in for the callbacks.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SizeField } from '../format/size-field.tsx';
import { SpacingForm } from './spacing-form.tsx';

test('a size that is typed is meant for all that is selected, also when it is shown already', async () => {
  const onApply = vi.fn();
  const { getByRole } = await render(<SizeField size={11} inPoints label="Size" onApply={onApply} />);
  await userEvent.click(getByRole('textbox'));
  await userEvent.keyboard('11{Enter}');
  await userEvent.click(getByRole('textbox'));
  await userEvent.keyboard('{Enter}');
  // The whole list of calls is compared, so a call from the second Enter, where nothing was typed,
  // would fail here.
  expect(onApply.mock.calls).toEqual([[11, 'fontSize']]);
});

test('of the spacing of several paragraphs, only what was typed is the same for all', async () => {
  const apply = vi.fn();
  // If 8.3 were sent untouched, it would arrive as 8.5.
  const caret = { lineSpacing: '1.15', spaceBeforePt: 24, spaceAfterPt: 8.3 };
  const { getByRole, getByTestId } = await render(
    <SpacingForm t={(key) => key} caret={caret} head={() => null} apply={apply} />,
  );
  await userEvent.fill(getByTestId('docfmt-input-after'), '12');
  await userEvent.click(getByRole('button'));
  expect(apply).toHaveBeenCalledWith(null, undefined, 12);
});
