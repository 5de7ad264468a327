// Plain, quiet modal dialogs and sheets for short questions and small forms, with their buttons and field rows.

import { X } from 'lucide-react';
import {
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import { useTranslation } from '../../words/provider.tsx';
import { IconButton, pressOnce } from '../controls/button.tsx';
import { useDialogA11y } from './dialog-a11y.ts';
import './dialogs.css';
import { holdQuietModal } from './quiet-modal.ts';

/** The classes of every input inside a quiet dialog. */
export const quietInputClass = 'ds-field';

export interface QuietDialogProps {
  title: string;
  subtitle?: ReactNode;
  onClose(): void;
  /** False: there is no way out but the buttons. */
  dismissible?: boolean;
  testId?: string;
  /** It comes up by itself, while the person is writing: none of its buttons is pressed by the next key. */
  isUnasked?: boolean;
  /** The person still has the keyboard somewhere else: it is taken as soon as this is false. */
  leavesKeyboard?: boolean;
  /** In pixels. */
  width?: number;
  /** A stacking level in place of the usual one. */
  layer?: number;
  /** The row of buttons: the secondary one first, the primary one last. */
  footer?: ReactNode;
  children?: ReactNode;
}

export function QuietDialog(props: QuietDialogProps): ReactNode {
  return <Modal {...props} />;
}

/** The same, rising from the bottom edge. */
export function QuietSheet(props: QuietDialogProps): ReactNode {
  return <Modal {...props} sheet />;
}

function Modal({
  title,
  subtitle,
  onClose,
  testId,
  width = 440,
  layer,
  footer,
  children,
  sheet,
  dismissible = true,
  isUnasked = false,
  leavesKeyboard = false,
}: ModalProps): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const firstFocus = useRef<HTMLElement>(null);
  const titleId = useId();
  const close = useRef(onClose);
  close.current = dismissible ? onClose : () => {};

  useEffect(holdQuietModal, []);
  useLayoutEffect(() => {
    const find = (what: string) => frame.current?.querySelector<HTMLElement>(what) ?? null;
    const first = find('[data-autofocus]') ?? find(FIRST_FIELD);
    firstFocus.current = isUnasked ? frame.current : first;
  }, [isUnasked]);
  useDialogA11y(frame, {
    onClose: () => close.current(),
    initialFocusRef: firstFocus,
    enabled: !leavesKeyboard,
  });

  return createPortal(
    <div
      className="qd-veil"
      data-sheet={sheet || undefined}
      style={layer === undefined ? undefined : { zIndex: layer }}
      // The second press of a double click on what has just made room isn't meant for the veil.
      onMouseDown={(event) => {
        if (event.target !== event.currentTarget) return;
        // The press itself would take the keyboard from where it goes back to.
        event.preventDefault();
        if (event.detail < 2) close.current();
      }}
    >
      <div
        ref={frame}
        className="qd-sheet"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        data-testid={testId}
        style={{ '--qd-width': `${width}px` } as CSSProperties}
      >
        <div className="qd-head">
          <h2 className="qd-title" id={titleId}>
            {title}
          </h2>
          {dismissible && (
            <IconButton label={t('common.close')} onClick={onClose}>
              <X size={18} />
            </IconButton>
          )}
        </div>
        {subtitle && <p className="qd-lede">{subtitle}</p>}
        <div className="qd-body">{children}</div>
        {footer && <div className="qd-foot">{footer}</div>}
      </div>
    </div>,
    document.body,
  );
}

const FIRST_FIELD = `.qd-body :is(${['input:not([type="hidden"], [type="file"])', 'select', 'textarea']
  .map((field) => `${field}:enabled`)
  .join()})`;

type ModalProps = QuietDialogProps & { sheet?: boolean };

export function QuietPrimary(props: ComponentProps<'button'>): ReactNode {
  return <QuietButton {...props} look="qd-primary" />;
}

export function QuietGhost(props: ComponentProps<'button'>): ReactNode {
  return <QuietButton {...props} look="qd-ghost" />;
}

function QuietButton({
  look,
  className = '',
  onKeyDown,
  ...more
}: ComponentProps<'button'> & { look: string }): ReactNode {
  return (
    <button
      type="button"
      {...more}
      className={`qd-button ${look} ${className}`.trim()}
      onKeyDown={(event) => {
        pressOnce(event);
        onKeyDown?.(event);
      }}
    />
  );
}

/** A labelled row around one control. */
export function QuietField(props: { label: string; htmlFor: string; children: ReactNode }): ReactNode {
  return (
    <div className="qd-field">
      <label htmlFor={props.htmlFor}>{props.label}</label>
      {props.children}
    </div>
  );
}
