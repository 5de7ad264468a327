import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { SAID_RULES_KEY } from '../../../core/session/kept-of-person.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { allowSampleRules } from '../client/rules-client.ts';
import { saidStore } from './said-store.ts';
import { SayBox } from './say-box.tsx';

test('what is said as a rule leaves the field for a card; other words stay, with an example beside them', async () => {
  const ctx = { people: [{ id: 'u1', name: 'Ben Okafor' }] };
  await render(
    <I18nProvider>
      <SayBox threadKey="k" ctx={ctx} label="Say a rule" placeholder="Ben can have invoices" />
    </I18nProvider>,
  );
  const field = page.getByLabelText('Say a rule');
  await userEvent.fill(field, 'invoices for Ben');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('invoices for Ben');
  await expect.element(field).toHaveAccessibleDescription(/without asking/);

  await userEvent.fill(field, 'Can Ben have invoices without asking?');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();
  const [item] = saidStore.get();
  expect(item).toMatchObject({
    threadKey: 'k',
    state: 'open',
    drafts: [{ effect: 'auto', who: { ids: ['u1'] } }],
  });
  // Here nobody asks for a file.
  expect(item!.drafts[0]).not.toHaveProperty('unsure');
});

test('a rule that waits for a yes is there again when the window was closed', async () => {
  const program = { invoke: async () => [], on: () => () => {} };
  window.teammateW3 = program as unknown as typeof window.teammateW3;
  allowSampleRules(null);
  onTestFinished(() => {
    delete window.teammateW3;
    allowSampleRules(null);
    localStorage.clear();
  });
  const { id } = saidStore.add('self', 'Never send payslips', []);
  const another = new URL('./said-store.ts?again', import.meta.url).href;
  const next = ((await import(/* @vite-ignore */ another)) as { saidStore: typeof saidStore }).saidStore;
  expect(next.get()).toEqual([]);
  next.restore();
  expect(next.get().at(-1)).toMatchObject({ id, text: 'Never send payslips', state: 'open' });
  const end = saidStore.restore();
  const oldValue = localStorage.getItem(SAID_RULES_KEY);
  for (const item of next.get()) next.update(item.id, { state: 'dropped' });
  expect(localStorage.length).toBe(0);
  // The first window is still open: nobody is asked there once more.
  dispatchEvent(new StorageEvent('storage', { key: SAID_RULES_KEY, oldValue, newValue: null }));
  expect(saidStore.get().find((item) => item.id === id)?.state).toBe('dropped');
  end();
});
