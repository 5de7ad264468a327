// What a conversation has made or was given, to look at and to open.
import { FileText, FolderInput, Image } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { specForName } from '#shared/files/file-kind.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { ChatArtifactThumb } from '../../create/chat-thumbs/artifact-thumb.tsx';
import { chatTilePicture } from '../../create/chat-thumbs/to-capture.ts';
import { Picture } from '../../drive/browser/rows/row-pieces.tsx';
import { KindGlyph } from '../../drive/viewer/kind-glyph.tsx';
import './cards.css';

/** Stays the same as long as the conversation is on screen. */
export interface CardHost {
  onOpen(artifact: ChatArtifact): void;
  /** Moves it into Files; not there while that can't be done. */
  onSave?(artifact: ChatArtifact): void;
  /** The name of the folder that it lies in; empty at the top of the workspace. */
  placeOf(artifact: ChatArtifact): string;
}

/**
 * The id of each artifact is its key in the list, so it has to be unique among those handed in.
 */
export function ArtifactCards({
  artifacts,
  host,
}: {
  artifacts: readonly ChatArtifact[];
  host: CardHost;
}): ReactNode {
  // Without this, a message that has made nothing would still carry an empty list.
  if (artifacts.length === 0) return null;
  return (
    <ul className="cht-cards">
      {artifacts.map((artifact) => (
        <li key={artifact.id}>
          <ChatArtifactCard artifact={artifact} host={host} />
        </li>
      ))}
    </ul>
  );
}

/**
 * An upload becomes a small chip; everything else gets a card with a thumbnail, its name and the
 * place it lies in. The button that saves is there as long as the artifact isn't saved and the
 * host offers saving.
 */
export function ChatArtifactCard({ artifact, host }: { artifact: ChatArtifact; host: CardHost }): ReactNode {
  const { t } = useTranslation();
  const { kind, saved } = artifact;
  // Takes off .html or .htm alone: "Plan.html" is shown as "Plan", but "data.csv" keeps its
  // ending, from which specForName finds the glyph below. A page has lost its ending here, so its
  // glyph is chosen by kind instead.
  const name = artifact.name.replace(/\.html?$/i, '');
  const open = () => host.onOpen(artifact);
  if (kind === 'upload') {
    const picture = chatTilePicture(artifact);
    // A thumbnail brings its own address; any other picture has a path, from which one is made.
    // Without a picture this is null, and the chip shows an icon and the name.
    const address = picture && (picture.kind === 'thumbnail' ? picture.url : mediaRawUrl(picture.path));
    return <UploadChip name={name} isPicture={picture !== null} address={address} onOpen={open} />;
  }
  // The two buttons lie side by side, since HTML allows no button inside another. A click on the
  // one that saves therefore doesn't open the artifact as well.
  return (
    <article className="cht-card" data-testid="chat-card" data-artifact={artifact.id}>
      <button type="button" className="cht-card-open" title={t('chat.art.open', { name })} onClick={open}>
        <ChatArtifactThumb artifact={artifact} kind={kind}>
          <KindGlyph kind={kind === 'page' ? 'page' : specForName(name).kind} />
        </ChatArtifactThumb>
        <span className="cht-card-name" dir="auto">
          {name}
        </span>
        <span className="cht-card-place">{placeLine(artifact, host, t)}</span>
      </button>
      {!saved && host.onSave && (
        <Button
          testId="chat-save-card"
          title={t('chat.art.save')}
          aria-label={t('chat.art.saveNamed', { name })}
          onClick={() => host.onSave?.(artifact)}
        >
          <FolderInput size={16} aria-hidden="true" />
          {t('chat.art.saveShort')}
        </Button>
      )}
    </article>
  );
}

/**
 * An unsaved artifact is answered for first, so the host is asked about places of saved ones
 * alone. Its empty answer, the top of the workspace, gets words of its own instead of a folder
 * without a name.
 */
function placeLine(artifact: ChatArtifact, host: CardHost, t: Translate): string {
  if (!artifact.saved) return t('chat.art.inChat');
  const folder = host.placeOf(artifact);
  return folder ? t('chat.art.in', { folder }) : t('chat.art.inFiles');
}

/** A file that somebody has attached. */
export function UploadChip(props: {
  name: string;
  /**
   * Chooses between the two icons, which are seen as long as there is no address.
   */
  isPicture: boolean;
  /**
   * With an address the picture takes the place of icon and name; the name is then still there as
   * tooltip and as label for screen readers.
   */
  address?: string | null;
  /**
   * Without it the chip is a disabled button that merely shows what is attached.
   */
  onOpen?(): void;
}): ReactNode {
  const { name, isPicture, address, onOpen } = props;
  // Image is the icon from lucide-react here, not the browser's constructor of that name.
  const Icon = isPicture ? Image : FileText;
  return (
    <button
      type="button"
      className="cht-upload"
      data-picture={address ? '' : undefined}
      disabled={!onOpen}
      title={name}
      aria-label={name}
      onClick={onOpen}
    >
      {address ? (
        <Picture address={address} />
      ) : (
        <>
          <Icon size={15} aria-hidden="true" />
          <span dir="auto">{name}</span>
        </>
      )}
    </button>
  );
}
