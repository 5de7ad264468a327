// A finished recording, as files with sound are shown everywhere.
import type { ReactNode } from 'react';
import { specForName } from '#shared/files/file-kind.ts';
import { AudioRenderer } from '../../drive/viewer/renderers/sound-and-film.tsx';
import type { AudioResult } from './audio-routes.ts';

export interface AudioResultCardProps {
  result: AudioResult;
  /** Another one for each recording of the same file. */
  revision: number;
}

export function AudioResultCard({ result: { key, filename }, revision }: AudioResultCardProps): ReactNode {
  return (
    <div className="au-result" data-testid="audio-result">
      <AudioRenderer
        filePath={key}
        fileName={filename}
        revision={revision}
        spec={specForName(filename)}
        zoom={1}
        onZoom={() => {}}
      />
    </div>
  );
}
