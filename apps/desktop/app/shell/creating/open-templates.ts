// The door to the gallery of templates. Its search may be typed before the gallery is there.
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { openSearch } from '../../editor/view/typed-after-enter.ts';
import type { TemplatesRequest } from './templates-screen.tsx';

export function openTemplates(request: TemplatesRequest | null = null): void {
  openSearch(() => openOverlay('templates', request));
}
