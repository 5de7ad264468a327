import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { I18nProvider, useTranslation } from '../../core/words/provider.tsx';
import { useLanguageOfWindows } from './language-of-windows.ts';

const bridge = vi.hoisted(() => ({
  profile: vi.fn(async () => true),
  hear: (_: { locale: string }) => {},
  onProfile(hear: (profile: { locale: string }) => void) {
    bridge.hear = hear;
    return () => {};
  },
}));
vi.mock('../../core/host/host.ts', async (load) => ({
  ...(await load<object>()),
  localWorkspaceBridge: () => bridge,
}));

function Choice() {
  useLanguageOfWindows();
  const { locale, setLocale } = useTranslation();
  return (
    <button type="button" onClick={() => setLocale('de')}>
      {locale}
    </button>
  );
}

test('a language that is chosen in one window holds in the other, and is told once', async () => {
  const screen = await render(
    <I18nProvider>
      <Choice />
    </I18nProvider>,
  );
  const button = screen.getByRole('button');
  await button.click();
  await expect.element(button).toHaveTextContent('de');
  await expect.poll(() => bridge.profile.mock.calls).toEqual([[{ locale: 'de' }]]);
  bridge.hear({ locale: 'fr' });
  await expect.element(button).toHaveTextContent('fr');
  expect(bridge.profile).toHaveBeenCalledOnce();
});
