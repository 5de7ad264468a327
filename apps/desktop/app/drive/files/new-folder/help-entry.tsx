// The way to the help pages, at the end of the top bar.
import { CircleQuestionMark } from 'lucide-react';
import { Children, cloneElement, isValidElement, type MouseEvent, type ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import './frame-pieces.css';

export interface HelpButtonProps {
  href?: string;
  /** Opens help inside the application; a press with a key held still opens a tab. */
  onOpen?(): void;
}

export function HelpButton({ href = '/support', onOpen }: HelpButtonProps): ReactNode {
  const { t } = useTranslation();
  const label = t('common.help');
  const follow = (event: MouseEvent): void => {
    if (!onOpen || event.button !== 0 || event.metaKey || event.ctrlKey || event.shiftKey) return;
    event.preventDefault();
    onOpen();
  };
  return (
    <a
      className="ds-button fp-help"
      data-guide="help"
      data-icon-only=""
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      title={label}
      aria-label={label}
      // Whoever comes back from it goes on writing in the page.
      onMouseDown={(event) => event.preventDefault()}
      onClick={follow}
    >
      <CircleQuestionMark size={19} aria-hidden="true" />
    </a>
  );
}

export interface HelpEntryProps extends Pick<HelpButtonProps, 'href'> {
  /** The notification bell. */
  children?: ReactNode;
  onUnreadChange?(unread: number): void;
  onOpenHelp?(): void;
}

export function HelpEntry({ href, children, onUnreadChange, onOpenHelp }: HelpEntryProps): ReactNode {
  const [bell] = Children.toArray(children);
  const hears = onUnreadChange && Children.count(children) === 1 && isValidElement<object>(bell);
  return (
    <>
      <HelpButton href={href} onOpen={onOpenHelp} />
      {hears ? cloneElement(bell, { onUnreadChange } as object) : children}
    </>
  );
}
