// The languages that the program speaks, each by its own name. For whoever works on this computer alone and has no
// account, a button of its own opens them.
import { Globe, UserCog } from 'lucide-react';
import { type ReactNode, Suspense, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { ask } from '../../core/service/ask.ts';
import { session } from '../../core/session/session.ts';
import { SUPPORTED_LANGUAGES } from '../../core/words/locales.ts';
import { type Translation, useTranslation } from '../../core/words/provider.tsx';
import { keepUser } from './last-session.ts';

const DriveMenu = lazyNamed(() => import('../../core/kit/menus/drive-menu.tsx'), 'DriveMenu');

/** The choice holds at once, stays on this device, and comes along to others where the person signs in. */
export function languageRows({ t, locale, setLocale }: Translation): DriveMenuItem[] {
  const rows = SUPPORTED_LANGUAGES.map(({ code, nativeName }) => ({
    id: `language-${code}`,
    label: nativeName,
    radio: true,
    checked: code === locale,
    marks: { 'data-language': code },
    onSelect() {
      setLocale(code);
      void keepInAccount(code);
    },
  }));
  return [{ id: 'language-note', note: true, label: t('settings.partlyTranslated') }, ...rows];
}

async function keepInAccount(locale: string): Promise<void> {
  const { user } = session.get();
  if (!user || user.isGuest || isLocalContext()) return;
  try {
    await ask('PATCH /account/profile', {}, { body: { locale }, credentials: 'include', silent: true });
    keepUser({ ...user, locale });
  } catch (error) {
    log.warn('[language] not kept in the account', error);
  }
}

const log = createLogger('session');

export function LanguageButton(): ReactNode {
  const translation = useTranslation();
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  const [isOpen, setOpen] = useState(false);
  const name = translation.t('settings.language');
  return (
    <>
      <button
        ref={setButton}
        type="button"
        className="ab-button ab-language"
        aria-label={name}
        title={name}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-testid="language"
        onClick={() => setOpen(true)}
      >
        <Globe size={18} aria-hidden="true" />
      </button>
      {isOpen && button && (
        <Suspense fallback={null}>
          <DriveMenu
            items={[
              ...languageRows(translation),
              { id: 'settings-line', separator: true },
              {
                id: 'settings',
                label: translation.t('settings.title'),
                icon: <UserCog size={16} />,
                onSelect: () => openOverlay('settings'),
              },
            ]}
            anchor={{ el: button, align: 'right' }}
            label={name}
            onClose={() => setOpen(false)}
          />
        </Suspense>
      )}
    </>
  );
}
