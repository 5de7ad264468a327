// Whoever speaks presses no key.
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { I18nProvider } from '../core/words/provider.tsx';
import { DictationBar } from '../toolbars/tools/dictation/dictation-bar.tsx';
import type { DocumentToolProps } from '../toolbars/tools/document-tools.tsx';
import { midThought } from './mid-thought.ts';
import { isPersonBusy } from './moment-host.ts';

const dictation = vi.hoisted(() => ({ isListening: false }));
vi.mock(import('../toolbars/tools/dictation/use-dictation.ts'), () => ({
  useDictation: () => ({
    speech: 'ready',
    isListening: dictation.isListening,
    interim: '',
    problem: null,
    start: async () => {},
    stop: () => {},
  }),
}));

test('nothing comes up by itself while somebody dictates', async () => {
  const tool = { page: { readText: () => 'A letter to the harbour office' } } as unknown as DocumentToolProps;
  const bar = () => (
    <I18nProvider>
      <DictationBar {...tool} />
    </I18nProvider>
  );
  const screen = await render(bar());
  expect([midThought(), isPersonBusy({ busy: false })]).toEqual([false, false]);
  dictation.isListening = true;
  await screen.rerender(bar());
  expect([midThought(), isPersonBusy({ busy: false })]).toEqual([true, true]);
});
