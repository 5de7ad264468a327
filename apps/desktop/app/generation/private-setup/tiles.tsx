// What Vyr can do on this computer, as tiles: what the text model is for, and what can be added.
import { AudioLines, Check, FileText, Film, Image, type LucideIcon, MessageCircle } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { packBytesLeft } from '#shared/device-ai/setup-progress.ts';
import { packIn } from '../../core/private-mode/setup-state.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type ExtraRow, extras, sizeText, TEXT_USES } from './setup-view.ts';

/**
 * Draws the choice of what the computer shall be able to do. The uses of the text model come
 * first, always ticked, since they come with it; the extras follow and can be ticked if they are
 * offered, not yet installed and have room. No choice is kept here: a click hands the id to
 * onToggle, and the new `chosen` comes back from the parent, whereupon extras() reckons the room
 * afresh.
 */
interface TilesProps {
  status: PrivateSetupStatus;
  chosen: readonly string[];
  onToggle(id: string): void;
}

/**
 * Needs an entry for each id in TEXT_USES and EXTRA_PACKS, because Tile takes the icon without
 * checking that there is one.
 */
const ICONS: Record<string, LucideIcon> = {
  chat: MessageCircle,
  docs: FileText,
  video: Film,
  pictures: Image,
  audio: AudioLines,
};

export function CapabilityTiles({ status, chosen, onToggle }: TilesProps): ReactNode {
  const { t, locale } = useTranslation();
  const text = packIn(status, 'text');
  // All three uses share one model, so its size stands on the chat tile only; repeated on the
  // others it would look like three downloads.
  const lineOf = (id: string): string => {
    if (text?.state === 'installed') return t('privateSetup.installed');
    if (id !== 'chat') return t('privateSetup.sameModel');
    return text ? sizeText(packBytesLeft(text), locale) : '';
  };
  // The order matters: a pack that isn't offered has 0 bytes and counts as fitting, so without the
  // first line it would be shown with a size.
  const extraLine = ({ offered, installed, fits, bytes }: ExtraRow): string => {
    if (!offered) return t('privateSetup.soon');
    if (installed) return t('privateSetup.installed');
    return fits ? sizeText(bytes, locale) : t('privateSetup.noRoom');
  };
  return (
    <div className="ps-tiles">
      {TEXT_USES.map((id) => (
        <Tile
          key={id}
          id={id}
          name={t(id === 'video' ? 'slidesVideo.menu.fromFiles' : `privateSetup.cap.${id}`)}
          line={lineOf(id)}
          box="filled"
          isOn
          isFixed
        />
      ))}
      {extras(status, chosen).map((row) => {
        const { id, offered, installed, fits } = row;
        // A chosen extra stays clickable even when it no longer fits, so that it can be taken out
        // again. One that isn't chosen and has no room is locked.
        const isChosen = chosen.includes(id);
        return (
          <Tile
            key={id}
            id={id}
            name={t(`privateSetup.cap.${id}`)}
            line={extraLine(row)}
            box={installed ? 'filled' : offered ? 'open' : undefined}
            isOn={installed || isChosen}
            isDisabled={!offered || installed || (!fits && !isChosen)}
            onToggle={() => onToggle(id)}
          />
        );
      })}
    </div>
  );
}

interface TileProps {
  id: string;
  name: string;
  line: string;
  /**
   * Left out for an extra that can't be had; the tile then has no box to tick.
   */
  box?: 'filled' | 'open';
  isOn: boolean;
  /** Always on. */
  isFixed?: boolean;
  isDisabled?: boolean;
  /**
   * Missing on the fixed tiles, so a click on them does nothing.
   */
  onToggle?(): void;
}

/**
 * A fixed tile is marked as disabled for screen readers only and can still be reached with the
 * keyboard, whereas isDisabled turns the button off altogether.
 */
function Tile({ id, name, line, box, isOn, isFixed, isDisabled, onToggle }: TileProps): ReactNode {
  const Icon = ICONS[id]!;
  return (
    <button
      type="button"
      role="checkbox"
      className="ps-tile"
      aria-checked={isOn}
      aria-disabled={isFixed || undefined}
      disabled={isDisabled}
      data-testid={`private-setup-${id}`}
      onClick={onToggle}
    >
      <Icon size={20} strokeWidth={1.8} aria-hidden="true" />
      <span className="ps-tile-words">
        <strong>{name}</strong>
        <span>{line}</span>
      </span>
      {box && (
        <span className="ps-box" data-box={box} aria-hidden="true">
          {isOn && <Check size={13} strokeWidth={3} />}
        </span>
      )}
    </button>
  );
}
