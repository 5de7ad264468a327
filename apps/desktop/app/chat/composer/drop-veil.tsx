// Files that are dragged over the chat: where they go, and that they can be let go here.
import { Paperclip } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { readDrop } from '../../drive/uploads/upload-drop.ts';
import { faceBus } from '../face/face-bus.ts';

export function DropVeil({ show }: { show: boolean }): ReactNode {
  const { t } = useTranslation();
  useEffect(() => {
    if (!show) return;
    faceBus.emit({ kind: 'drag', on: true });
    return () => faceBus.emit({ kind: 'drag', on: false });
  }, [show]);
  if (!show) return null;
  return (
    <div className="cht-drop" data-testid="chat-drop">
      <div className="cht-drop-card">
        <Paperclip size={26} aria-hidden="true" />
        <b>{t('chat.attach.drop')}</b>
        <span>{t('chat.attach.filesHint')}</span>
      </div>
    </div>
  );
}

/** Takes what is dropped on an element, and tells whether something is over it now. */
export function useFileDrop(area: RefObject<HTMLElement | null>, onFiles: (files: File[]) => void): boolean {
  const [isOver, setOver] = useState(false);
  const take = useRef(onFiles);
  take.current = onFiles;
  useEffect(() => {
    const element = area.current;
    if (!element) return;
    const ending = new AbortController();
    const { signal } = ending;
    // Pictures of the page itself carry a file, too, when they are dragged.
    let beganInside = false;
    window.addEventListener('dragstart', () => (beganInside = true), { signal });
    window.addEventListener('dragend', () => (beganInside = false), { signal });
    const on = (name: 'dragover' | 'dragleave' | 'drop', hear: (event: DragEvent) => void) =>
      element.addEventListener(
        name,
        (event) => {
          if (!beganInside && event.dataTransfer?.types.includes('Files')) hear(event);
        },
        { signal },
      );
    on('dragover', (event) => {
      event.preventDefault();
      event.dataTransfer!.dropEffect = 'copy';
      setOver(true);
    });
    on('dragleave', ({ relatedTarget }) => {
      if (!element.contains(relatedTarget as Node | null)) setOver(false);
    });
    on('drop', (event) => {
      event.preventDefault();
      setOver(false);
      void readDrop(event.dataTransfer!).then(({ files }) => files.length > 0 && take.current(files));
    });
    return () => ending.abort();
  }, [area]);
  return isOver;
}
