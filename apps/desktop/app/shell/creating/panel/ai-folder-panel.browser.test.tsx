import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { AiFolderPanel } from './ai-folder-panel.tsx';

test.each([
  ['infographic', false],
  ['presentation', true],
])(
  'a request for an %s that comes back to be changed can become another kind of page: %s',
  async (visualFormat, can) => {
    const about = { folderPath: 'ws/Fair', initialPrompt: 'How tides work', visualFormat };
    const screen = await render(<AiFolderPanel about={about} onClose={() => {}} />);
    await expect.element(screen.getByRole('textbox')).toHaveValue('How tides work');
    expect(screen.getByRole('radio').elements().length > 0).toBe(can);
  },
);
