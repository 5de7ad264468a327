// A column beside the board. In a narrow window it is a sheet that comes in from its side.
import { type ReactNode, useRef } from 'react';
import { useDialogA11y } from '../../../../core/kit/dialogs/dialog-a11y.ts';
import { useMedia } from '../../../../core/kit/media-query.ts';
import { useHasMore } from '../../kit/has-more.ts';

export interface RailProps {
  side: 'start' | 'end';
  name: string;
  /** In a narrow window; in a wide one it always stands there. */
  isOpen: boolean;
  onClose(): void;
  children: ReactNode;
}

const NARROW = '(max-width: 900px)';

export function Rail({ side, name, isOpen, onClose, children }: RailProps): ReactNode {
  const isNarrow = useMedia(NARROW);
  return isNarrow ? (
    <Sheet {...{ side, name, isOpen, onClose, children }} />
  ) : (
    <Column {...{ side, name, children }} />
  );
}

function Column({ side, name, children }: Pick<RailProps, 'side' | 'name' | 'children'>): ReactNode {
  const [ref, hasMore] = useHasMore<HTMLElement>(side);
  return (
    <aside
      ref={ref}
      className={`kl-light-rail${hasMore ? ' kl-light-hasmore' : ''}`}
      data-side={side}
      aria-label={name}
    >
      {/* It stays while what it shows is replaced, and tells of each change of size. */}
      <div>{children}</div>
    </aside>
  );
}

function Sheet({ side, name, isOpen, onClose, children }: RailProps): ReactNode {
  const sheet = useRef<HTMLDivElement>(null);
  useDialogA11y(sheet, { onClose, enabled: isOpen });
  return (
    <>
      {isOpen && <div className="kl-light-veil" onClick={onClose} />}
      <div
        ref={sheet}
        className="kl-light-rail"
        data-side={side}
        data-sheet={isOpen ? 'open' : 'closed'}
        role="dialog"
        aria-modal={isOpen}
        aria-label={name}
        inert={!isOpen}
        tabIndex={-1}
      >
        <button type="button" className="kl-light-close" aria-label="Close" onClick={onClose}>
          ✕
        </button>
        {children}
      </div>
    </>
  );
}
