// The photos and films of this device, as the browser lets people choose them; or let fall here.
import { ImagePlus } from 'lucide-react';
import { type DragEvent, type ReactNode, useRef } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';

/**
 * Both ways in, the hidden field and the drop, end in the same call, and neither makes it with an
 * empty list.
 */
export function FilePicker({ onPicked }: { onPicked(files: File[]): void }): ReactNode {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  const drop = (event: DragEvent) => {
    // Without this the browser would open the dropped file in place of the page.
    event.preventDefault();
    // What is dropped doesn't pass the field's own filter, so it is sorted here by type. Of a
    // photo and a PDF only the photo goes on; a file without a type is left out too.
    const shown = [...event.dataTransfer.files].filter(({ type }) => /^(?:image|video)\//.test(type));
    if (shown.length > 0) onPicked(shown);
  };
  return (
    <section className="tt-pick-files" onDragOver={(event) => event.preventDefault()} onDrop={drop}>
      <ImagePlus size={28} aria-hidden="true" />
      <input
        ref={field}
        type="file"
        accept="image/*,video/*"
        multiple
        hidden
        data-testid="photo-link-files"
        onChange={({ target }) => target.files?.length && onPicked([...target.files])}
      />
      <Button look="primary" testId="photo-link-choose" onClick={() => field.current!.click()}>
        {t('teammate.pickLink.choose')}
      </Button>
    </section>
  );
}
