// What floats beside a slide in the rail: its menu, and the choice of a layout for a new slide or of a look for this one.
import { type ReactNode, useState } from 'react';
import { SKIP_ATTR, SLIDE_LAYOUTS } from '#shared/page/slide-operations.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type PopupPoint, useClampedToViewport } from './clamped-popup.ts';
import type { OnSlideOp } from './deck-rail.tsx';
import { LayoutPicker } from './layout-picker.tsx';
import { LookPicker } from './look-picker.tsx';
import type { ParsedDeck, SlideLook } from './parsed-deck.ts';
import { slidesFromClip } from './parsed-deck.ts';
import { PopupLayer } from './rail-pieces.tsx';
import { SlideActions } from './slide-actions.tsx';
import { clipboardHtml, copySlide } from './slide-clipboard.ts';
import { SlideMenu, useOutsidePress } from './slide-menu.tsx';
import { dressedSlide } from './worn-styles.ts';

export type SlidePopupKind = 'menu' | 'layout' | 'look';

interface SlidePopupProps {
  kind: SlidePopupKind;
  /** The slide that it is about. */
  index: number;
  at: PopupPoint;
  deck: ParsedDeck;
  looks: readonly SlideLook[];
  styles: string;
  baseUrl: string;
  canEdit: boolean;
  onOp: OnSlideOp;
  /** A slide was asked for that the person will write in. */
  onMade(): void;
  onMove(to: number): void;
  /** The menu gives way to a picker. */
  onOpen(picker: 'layout' | 'look'): void;
  /** Has to stay the same. */
  onClose(): void;
}

export function SlidePopup(props: SlidePopupProps): ReactNode {
  const { kind, index, at: point, deck, looks, styles, baseUrl, onOp, onMade, onClose } = props;
  const { t } = useTranslation();
  const [picker, setPicker] = useState<HTMLElement | null>(null);
  const at = useClampedToViewport(point, picker);
  useOutsidePress(picker, onClose);
  const slide = deck.slides[index];

  if (kind === 'menu') {
    const paste = async () => {
      const markup = slidesFromClip(await clipboardHtml());
      if (markup) onOp('paste', index + 1, markup);
    };
    return (
      <SlideMenu label={t('deck.menuOf', { count: index + 1 })} at={point} onClose={onClose}>
        <SlideActions
          index={index}
          count={deck.slides.length}
          isSkipped={Boolean(slide?.hasAttribute(SKIP_ATTR))}
          canEdit={props.canEdit}
          hasLooks={looks.length > 1}
          onOp={(kind, index, value) => {
            onOp(kind, index, value);
            if (kind === 'duplicate') onMade();
          }}
          onMove={props.onMove}
          onCopy={() => void copySlide(slide, baseUrl, slide && dressedSlide(slide, deck, styles, baseUrl, ''))}
          onPaste={() => void paste()}
          onOpen={props.onOpen}
          onClose={onClose}
        />
      </SlideMenu>
    );
  }
  const style = { ...(at ?? { left: 0, top: 0 }), visibility: at ? undefined : ('hidden' as const) };
  return (
    <PopupLayer key={kind} onClose={onClose}>
      {kind === 'layout' ? (
        <LayoutPicker
          ref={setPicker}
          title={t('deck.add')}
          layouts={SLIDE_LAYOUTS}
          labelOf={(id) => t(`deck.layout.${id}`)}
          dir={deck.htmlAttrs.find(([name]) => name === 'dir')?.[1]}
          style={style}
          onPick={(id) => {
            onClose();
            onOp('add', index + 1, id);
            onMade();
          }}
        />
      ) : (
        <LookPicker
          ref={setPicker}
          title={t('deck.look')}
          labelOf={(number) => t('deck.lookNumber', { count: number })}
          deck={deck}
          looks={looks}
          index={index}
          styles={styles}
          baseUrl={baseUrl}
          style={style}
          onPick={(klass) => {
            onOp('restyle', index, klass);
            onClose();
          }}
        />
      )}
    </PopupLayer>
  );
}
