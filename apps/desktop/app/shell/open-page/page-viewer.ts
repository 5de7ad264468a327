// The handle of the open page's frame, while the editor is on screen.
import type { HtmlViewerHandle } from '../../editor/frame/html-viewer-handle.ts';

export const pageViewer: { current: HtmlViewerHandle | null } = { current: null };
