// A landing page as it looks. Nothing in it runs, sends or opens anything.
import { type CSSProperties, type ReactNode, useState } from 'react';

export interface PageFrameProps {
  /** Missing until the page is written. */
  html?: string;
  /** The window that the page is laid out in. */
  width: number;
  height: number;
  /** So much smaller is it drawn. */
  scale: number;
}

export function PageFrame({ html, width, height, scale }: PageFrameProps): ReactNode {
  const [loaded, setLoaded] = useState<string | null>(null);
  const [round, setRound] = useState(0);
  const onLoad = () => {
    if (loaded !== html) return setLoaded(html ?? null);
    // A link in it has led elsewhere: the page comes back.
    setLoaded(null);
    setRound(round + 1);
  };
  const size: CSSProperties = { width: width * scale, height: height * scale };
  if (!html)
    return (
      <div className="cv-page" style={size}>
        Loading…
      </div>
    );
  return (
    <div className="cv-page" style={size}>
      <iframe
        key={round}
        title="Landing page preview"
        srcDoc={html}
        sandbox=""
        width={width}
        height={height}
        style={{ transform: `scale(${scale})` }}
        data-ready={loaded === html || undefined}
        onLoad={onLoad}
      />
    </div>
  );
}
