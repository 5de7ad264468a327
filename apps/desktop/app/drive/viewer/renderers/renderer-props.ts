// What every body of the viewer is given.
import type { ViewerSpec } from '#shared/files/file-kind.ts';

export interface RendererProps {
  filePath: string;
  fileName: string;
  spec: ViewerSpec;
  /** At 1 the file fits the body. */
  zoom: number;
  onZoom(zoom: number): void;
}
