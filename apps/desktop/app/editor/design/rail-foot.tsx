// The foot of a document's rail: the way to its look, and to all the commands of its menus.
import { ChevronRight, Command, LayoutTemplate, Paintbrush, Palette } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { isRtlLocale } from '../../core/words/locales.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { DesignMenu } from './design-menu.tsx';
import type { LookSection } from './look-panel.tsx';
import './design.css';

export interface RailFootProps {
  /** Without it the look cannot be changed. */
  onLook?(section: LookSection): void;
  onCommands(): void;
}

export function RailFoot({ onLook, onCommands }: RailFootProps): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="dp-foot">
      {onLook && <LookRow onLook={onLook} />}
      <button type="button" className="ds-menu-row" aria-keyshortcuts="Alt+/" onClick={onCommands}>
        <Command size={16} aria-hidden="true" />
        <span>{t('doc.commands')}</span>
      </button>
    </div>
  );
}

const SECTIONS = [
  ['design', 'menus.design', LayoutTemplate],
  ['colours', 'menus.colours', Palette],
] as const;

function LookRow({ onLook }: { onLook(section: LookSection): void }): ReactNode {
  const { t, locale } = useTranslation();
  const holder = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    if (!isOpen) return;
    holder.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus();
    const leave = ({ target }: Event) => {
      if (!(target instanceof Node && holder.current?.contains(target))) setOpen(false);
    };
    // A press in the page is only felt as the window's loss of the keyboard.
    window.addEventListener('blur', leave);
    window.addEventListener('pointerdown', leave);
    return () => {
      window.removeEventListener('blur', leave);
      window.removeEventListener('pointerdown', leave);
    };
  }, [isOpen]);
  const backToRow = () => {
    setOpen(false);
    row.current?.focus();
  };
  return (
    <div ref={holder}>
      <button
        ref={row}
        type="button"
        className="ds-menu-row"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        onKeyDown={({ key }) => key === (isRtlLocale(locale) ? 'ArrowLeft' : 'ArrowRight') && setOpen(true)}
      >
        <Paintbrush size={16} aria-hidden="true" />
        <span>{t('doc.look')}</span>
        <ChevronRight size={14} aria-hidden="true" />
      </button>
      {isOpen && (
        <DesignMenu
          label={t('doc.look')}
          entries={SECTIONS.map(([section, name, Icon]) => ({
            icon: <Icon size={16} aria-hidden="true" />,
            label: t(name),
            onClick() {
              backToRow();
              onLook(section);
            },
          }))}
          backToRow={backToRow}
          onClose={backToRow}
        />
      )}
    </div>
  );
}
