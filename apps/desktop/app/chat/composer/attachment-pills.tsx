// What goes along with the message that is being written.
import { CloudOff, FileText, Image, Link2, RotateCw, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { attachKind } from '#shared/chat/attachment-rules.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { HeldAttachment } from '../store/drafts.ts';
import { removeAttachment, retryAttachment } from './attachments.ts';

/**
 * Lists the attachments of a draft as pills, or draws nothing when there are none. Each `Pill`
 * takes its looks from the state of the held item, and its buttons pass the item's key to
 * `retryAttachment` or `removeAttachment`. Trying again is offered only for a failed item that
 * still has its file, because that file is what gets uploaded.
 */
export function AttachmentPills({ attachments }: { attachments: readonly HeldAttachment[] }): ReactNode {
  const { t } = useTranslation();
  if (attachments.length === 0) return null;
  return (
    <ul className="cht-pills" aria-label={t('chat.attach.list')}>
      {attachments.map((held) => (
        <Pill key={held.key} held={held} />
      ))}
    </ul>
  );
}

function Pill({ held }: { held: HeldAttachment }): ReactNode {
  const { t } = useTranslation();
  const { key, name, state, progress, problem } = held;
  // The material id is looked at before the name, so a link that ends in `.png` still gets the
  // link icon.
  const Icon = held.materialId ? Link2 : attachKind(name) === 'image' ? Image : FileText;
  // Waiting counts as on its way: the progress bar stays, and a cloud icon joins it.
  const isOnItsWay = state === 'uploading' || state === 'waiting';
  const about = t(state === 'waiting' ? 'chat.attach.waiting' : 'chat.attach.uploading');
  return (
    <li className="cht-pill" data-state={state} data-testid="chat-attachment" title={problem ?? name}>
      <Icon size={15} aria-hidden="true" />
      <span className="cht-pill-words">
        <span dir="auto">{name}</span>
        {problem && <small role="alert">{problem}</small>}
      </span>
      {isOnItsWay && <progress value={progress} aria-label={about} />}
      {state === 'waiting' && <CloudOff size={15} aria-hidden="true" />}
      {state === 'failed' && held.file && (
        <button
          type="button"
          aria-label={t('chat.attach.retry', { name })}
          onClick={() => retryAttachment(key)}
        >
          <RotateCw size={13} aria-hidden="true" />
        </button>
      )}
      <button
        type="button"
        aria-label={t('chat.attach.remove', { name })}
        onClick={() => removeAttachment(key)}
      >
        <X size={13} aria-hidden="true" />
      </button>
    </li>
  );
}
