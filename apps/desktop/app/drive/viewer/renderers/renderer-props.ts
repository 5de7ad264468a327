// What every body of the viewer is given.
import type { ViewerSpec } from '#shared/files/file-kind.ts';

export interface RendererProps {
  filePath: string;
  fileName: string;
  spec: ViewerSpec;
  /** At 1 the file fits the body. */
  zoom: number;
  onZoom(zoom: number): void;
  /** The person may write where the file lies. */
  canEdit?: boolean;
  /** The body shows another file than it was given: a picture that was drawn again. */
  onShownPathChange?(path: string): void;
  /** Whether a card stands in the file's place. */
  onUnshown?(isUnshown: boolean): void;
  onAskAI?(): void;
}
