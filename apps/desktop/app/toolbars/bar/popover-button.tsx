// A button of a bar that opens something beside it.
import { type ReactNode, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { BarButton, type BarButtonProps, BarChevron } from './bar-button.tsx';
import { BarPopover, type BarPopoverProps } from './bar-popover.tsx';
import { keepInPage } from './press.ts';

export interface PopoverButtonProps extends Omit<BarButtonProps, 'onClick' | 'children' | 'popover'> {
  /** Without the small arrow. */
  bare?: boolean;
  /** What is chosen, where the glyph shows it instead of a word. */
  now?: string;
  /**
   * Spread after the button's own props on the popover, so a value given here wins.
   */
  panel?: Partial<Pick<BarPopoverProps, 'align' | 'className' | 'testId'>>;
  testId?: string;
  children(close: () => void): ReactNode;
}

/**
 * The content is built only while the popover is open, and gets `close` so that a choice inside
 * can end it. A press on the button while it is open is left to the click here: if the popover
 * closed itself on that press, the click would open it again.
 */
export function PopoverButton(props: PopoverButtonProps): ReactNode {
  const { bare, panel, testId, children, now = props.word, ...button } = props;
  const { t } = useTranslation();
  // Anchor and way of opening are set together, so the popover never has one without the other. A
  // click made by key has a `detail` of 0, a mouse click 1 or more.
  const [opened, setOpened] = useState<{ anchor: Element; byKey: boolean } | null>(null);
  const close = () => setOpened(null);
  return (
    <>
      <BarButton
        trailing={bare ? undefined : <BarChevron />}
        {...button}
        label={now ? t('docbar.now', { what: button.label, now }) : button.label}
        hint={button.hint ?? button.label}
        data-testid={testId}
        aria-haspopup="dialog"
        aria-expanded={opened !== null}
        onMouseDown={keepInPage}
        onClick={({ currentTarget, detail }) =>
          setOpened(opened ? null : { anchor: currentTarget, byKey: detail === 0 })
        }
      />
      {opened && (
        <BarPopover {...opened} label={button.label} onClose={close} {...panel}>
          {children(close)}
        </BarPopover>
      )}
    </>
  );
}
