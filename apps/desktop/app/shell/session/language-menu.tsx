// The languages that the program speaks, each by its own name.
import { UserCog } from 'lucide-react';
import type { ReactNode } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { DriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { ask } from '../../core/service/ask.ts';
import { session } from '../../core/session/session.ts';
import { SUPPORTED_LANGUAGES } from '../../core/words/language-names.ts';
import { type Translation, useTranslation } from '../../core/words/provider.tsx';
import { keepUser } from './last-session.ts';

/** The choice holds at once, stays on this device, and comes along to others where the person signs in. */
export function languageRows({
  locale,
  setLocale,
}: Pick<Translation, 'locale' | 'setLocale'>): DriveMenuItem[] {
  return SUPPORTED_LANGUAGES.map(({ code, nativeName }) => ({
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

/** The menu of the button that stands in place of an account's. */
export function LanguageMenu({ button, onClose }: { button: HTMLElement; onClose(): void }): ReactNode {
  const translation = useTranslation();
  const settings = {
    id: 'settings',
    label: translation.t('settings.title'),
    icon: <UserCog size={16} />,
    onSelect: () => openOverlay('settings'),
  };
  return (
    <DriveMenu
      items={[...languageRows(translation), { id: 'settings-line', separator: true }, settings]}
      anchor={{ el: button, align: 'right' }}
      label={translation.t('settings.language')}
      onClose={onClose}
    />
  );
}
