// A finished recording, as files with sound are shown everywhere.
import type { ReactNode } from 'react';
import { specForName } from '#shared/files/file-kind.ts';
import { AudioRenderer } from '../../drive/viewer/renderers/sound-and-film.tsx';
import type { AudioResult } from './audio-routes.ts';

export function AudioResultCard({ result: { key, filename } }: { result: AudioResult }): ReactNode {
  return (
    <div className="au-result" data-testid="audio-result">
      <AudioRenderer
        filePath={key}
        fileName={filename}
        spec={specForName(filename)}
        zoom={1}
        onZoom={() => {}}
      />
    </div>
  );
}
