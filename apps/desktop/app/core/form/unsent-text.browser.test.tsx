import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useUnsentText } from './unsent-text.ts';

function Field({ name }: { name: string }) {
  const [text, setText] = useUnsentText(name);
  return <input aria-label="Field" value={text} onChange={({ target }) => setText(target.value)} />;
}

test('words about a page that is renamed go along, and aren’t there for the next page of its old name', async () => {
  const screen = await render(<Field name="old" />);
  await screen.getByLabelText('Field').fill('Shorter');
  await screen.rerender(<Field name="new" />);
  await screen.unmount();
  for (const [name, words] of [
    ['old', ''],
    ['new', 'Shorter'],
  ] as const) {
    const again = await render(<Field name={name} />);
    await expect.element(again.getByLabelText('Field')).toHaveValue(words);
    await again.unmount();
  }
});
