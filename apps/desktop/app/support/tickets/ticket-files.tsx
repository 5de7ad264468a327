// The files of a ticket: as tiles in its thread, and as what a draft will send.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import type { SupportTicket, TicketFile, TicketMessage } from '#shared/service/support.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { apiUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export interface AttachmentProps {
  address: string;
  kind: TicketFile['kind'];
  /** Shows a picture large. */
  onOpen(address: string): void;
}

/**
 * The kind picks the element: a video plays where it stands, a file is a link to a new tab, and
 * whatever is left is drawn as a picture. Only the picture calls onOpen; the other two never use
 * it. A kind that is undefined counts as 'image'.
 */
export function Attachment({ address, kind = 'image', onOpen }: AttachmentProps): ReactNode {
  const { t } = useTranslation();
  if (kind === 'video')
    // biome-ignore lint/a11y/useMediaCaption: people film their own screen.
    return <video className="hc-tile" src={address} controls preload="metadata" />;
  if (kind === 'file')
    return (
      <a
        className="hc-tile hc-paper"
        href={address}
        target="_blank"
        rel="noreferrer"
        aria-label={t('support.openPdf')}
      >
        <FileGlyph />
        {t('support.openPdf')}
      </a>
    );
  return (
    <button
      type="button"
      className="hc-tile"
      aria-label={t('support.viewAttachment')}
      onClick={() => onOpen(address)}
    >
      <img src={address} alt="" />
    </button>
  );
}

export function FileGlyph(): ReactNode {
  return (
    <svg width="16" height="16" viewBox="0 0 16 16" aria-hidden="true" className="hc-glyph">
      <path d="M9.5 1.5h-5a1 1 0 0 0-1 1v11a1 1 0 0 0 1 1h7a1 1 0 0 0 1-1v-9z" />
      <path d="M9.5 1.5v3h3" />
    </svg>
  );
}

/** What was filed with the ticket itself stands before the files of its first message. */
export function MessageFiles(props: {
  ticket: SupportTicket;
  message: TicketMessage;
  onOpen(address: string): void;
}): ReactNode {
  const { ticket, message, onOpen } = props;
  const { t } = useTranslation();
  const place = `/support/tickets/${encodeURIComponent(ticket.publicId)}`;
  // Compared by identity, so the message must be the very object that stands in ticket.messages.
  // An equal copy would count as a later message, and the screenshots of the ticket would not be
  // shown with it.
  const filed = ticket.messages[0] === message ? (ticket.screenshotCount ?? 0) : 0;
  const own = `${place}/message/${encodeURIComponent(message.id)}/attachment`;
  // Each folder numbers its files from 0. With two screenshots and one attachment the addresses
  // end in screenshot/0, screenshot/1 and attachment/0, in that order, and the count shown above
  // them is 3.
  const files = [
    ...filesAt(`${place}/screenshot`, filed, ticket.attachments),
    ...filesAt(own, message.attachmentCount ?? 0, message.attachments),
  ];
  // Without files there is no frame and no "0 attached" line either.
  if (!files.length) return null;
  return (
    <div className="hc-files" data-under-words={message.body ? '' : undefined}>
      <small>{t('support.attachedCount', { n: files.length })}</small>
      <div className="hc-tiles">
        {files.map((file) => (
          <Attachment key={file.address} {...file} onOpen={onOpen} />
        ))}
      </div>
    </div>
  );
}

/**
 * The count alone decides how many addresses there are; the list of kinds only describes them by
 * position. A count of 3 with one kind given makes three files, the last two taken for pictures.
 * Kinds beyond the count are ignored.
 */
function filesAt(folder: string, count: number, kinds: readonly TicketFile[] = []) {
  return Array.from({ length: count }, (_, index) => ({
    address: apiUrl(`${folder}/${index}`),
    kind: kinds[index]?.kind ?? ('image' as const),
  }));
}

/**
 * The label counts from 1 for the reader, while onRemove is handed the file's own address and not
 * its position.
 */
export function DraftFiles(props: { files: readonly string[]; onRemove(file: string): void }): ReactNode {
  const { t } = useTranslation();
  if (!props.files.length) return null;
  return (
    <ul className="hc-tiles" data-testid="ticket-draft-files">
      {props.files.map((file, index) => (
        <li key={index} className="hc-tile">
          <DraftFile address={file} />
          <IconButton
            className="hc-remove"
            label={t('support.removeFile', { n: index + 1 })}
            onClick={() => props.onRemove(file)}
          >
            <X size={14} aria-hidden="true" />
          </IconButton>
        </li>
      ))}
    </ul>
  );
}

/**
 * A draft's file is a data address, so its kind is read from the front of it. What is neither
 * picture nor video is shown as a PDF without a further check.
 */
function DraftFile({ address }: { address: string }): ReactNode {
  if (address.startsWith('data:image/')) return <img src={address} alt="" />;
  if (address.startsWith('data:video/')) return <video src={address} preload="metadata" muted />;
  return (
    <span className="hc-paper">
      <FileGlyph />
      PDF
    </span>
  );
}
