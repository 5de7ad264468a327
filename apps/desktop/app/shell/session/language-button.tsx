// For whoever works on this computer alone and has no account: a button of its own opens the languages and the settings.
import { Globe } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useTranslation } from '../../core/words/provider.tsx';

const LanguageMenu = lazyNamed(() => import('./language-menu.tsx'), 'LanguageMenu');

export function LanguageButton(): ReactNode {
  const { t } = useTranslation();
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  const [isOpen, setOpen] = useState(false);
  const name = t('settings.language');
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
      {isOpen && button && <LanguageMenu button={button} onClose={() => setOpen(false)} />}
    </>
  );
}
