// Small pictures that are made, changed or played in the animated scenes. They fill their box.
import type { ReactNode } from 'react';
import './pictures.css';

/** Water rises from the sea, and comes back as rain. */
export function WaterCycleWide(): ReactNode {
  // In SVG a later shape covers an earlier one, so the order matters: sky and sun, then the hills,
  // then the sea over the edge of the land, and the cloud, rain and arrow on top. The dashed curve
  // ends at 84,24, and the separate open path after it is the arrow's head, with its tip at 85,24;
  // they have to be moved together. 'meet' keeps the whole picture in view, even if that leaves
  // part of the box empty.
  return (
    <svg className="tsc-picture" viewBox="0 0 160 90" preserveAspectRatio="xMidYMid meet" aria-hidden="true">
      <path fill="#dff0f7" d="M0 0h160v90H0z" />
      <circle cx="24" cy="20" r="9.5" fill="#f2b84b" />
      <path
        stroke="#f2b84b"
        strokeWidth="2.2"
        strokeLinecap="round"
        d="M24 4v3M24 33v3M8 20h3M37 20h3M12.5 8.5l2 2M33.5 29.5l2 2M35.5 8.5l-2 2M14.5 29.5l-2 2"
      />
      <path fill="#7cb47f" d="M78 70c14-22 34-34 52-28 14 4 22 14 30 20v28H78z" />
      <path fill="#5d9b6b" d="M112 74c12-14 28-20 48-16v32h-48z" />
      <path fill="#4d9fc4" d="M0 66c14-4 26 3 40 0s26-3 40 0 18 4 26 4v20H0z" />
      <path fill="#3a86ab" d="M0 76c14-4 26 3 40 0s26-3 40 0 18 4 26 4v10H0z" />
      <path
        fill="#ffffff"
        stroke="#b9cfda"
        strokeWidth="1.2"
        d="M98 33a8 8 0 0 1 1-16 13 13 0 0 1 24-3 10 10 0 0 1 13 9 6 6 0 0 1-1 10z"
      />
      <path
        stroke="#4d9fc4"
        strokeWidth="2.2"
        strokeLinecap="round"
        d="M104 39l-2 6M114 39l-2 6M124 39l-2 6M109 48l-2 5M119 48l-2 5"
      />
      <path
        fill="none"
        stroke="#2f6c8c"
        strokeWidth="2"
        strokeLinecap="round"
        strokeDasharray="4 4"
        d="M46 60c0-20 14-34 38-36"
      />
      <path
        fill="none"
        stroke="#2f6c8c"
        strokeWidth="2"
        strokeLinecap="round"
        strokeLinejoin="round"
        d="M79 19l6 5-5 6"
      />
    </svg>
  );
}

/** A kite comes into it once `kite` is set. */
export function Landscape({ kite = false }: { kite?: boolean }): ReactNode {
  // 'slice' fills the box and cuts off what stands over, equally on both sides. A box of 200 by
  // 106 loses 30 units at the left and the right, which still leaves the tree, the sun and the
  // kite whole. The kite is in the markup from the start and only its data-on changes. False
  // becomes undefined because React would write data-on="false", and a selector for the bare
  // attribute would match that too.
  return (
    <svg className="tsc-picture" viewBox="0 0 260 106" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
      <path fill="#cfe8f5" d="M0 0h260v106H0z" />
      <circle cx="212" cy="26" r="12" fill="#f2b84b" />
      <path fill="#8cc08a" d="M0 82c40-30 90-34 136-12s86 16 124-4v40H0z" />
      <path fill="#649f6b" d="M0 96c50-22 104-16 150-6s80 4 110-8v24H0z" />
      <path stroke="#7a5638" strokeWidth="4" strokeLinecap="round" d="M54 82V62" />
      <circle cx="54" cy="52" r="14" fill="#4b8a5c" />
      <g className="tsc-kite" data-on={kite || undefined}>
        <path fill="#e2743a" d="M128 12l14 15-14 21-12-21z" />
        <path stroke="#ffffff" strokeWidth="1.2" d="M128 12v36M116 27h26" />
        <path
          fill="none"
          stroke="#b3541f"
          strokeWidth="1.6"
          strokeLinecap="round"
          d="M128 48c-6 5 4 8-2 13s3 7-2 11"
        />
      </g>
    </svg>
  );
}

/** Blue blood comes from the body, red blood goes back to it. */
export function HeartMini(): ReactNode {
  // The two green shapes are mirror images about x = 80, and so are the blue and the red chamber:
  // 77 and 83 lie equally far from it. A change to one side needs its counterpart on the other.
  // The vessels are drawn before the orange body, which hides their lower ends at y = 34, and the
  // chambers after it, so that they lie on top.
  return (
    <svg className="tsc-picture" viewBox="0 0 160 90" preserveAspectRatio="xMidYMid meet" aria-hidden="true">
      <path fill="#f7efe6" d="M0 0h160v90H0z" />
      <path fill="#8cc08a" d="M50 12c-16 4-26 24-27 46 0 12 8 16 17 12 9-3 14-9 14-20V18c0-4-1-7-4-6z" />
      <path fill="#8cc08a" d="M110 12c16 4 26 24 27 46 0 12-8 16-17 12-9-3-14-9-14-20V18c0-4 1-7 4-6z" />
      <path fill="none" stroke="#4a7fb5" strokeWidth="6" strokeLinecap="round" d="M72 34V10" />
      <path fill="none" stroke="#c9483c" strokeWidth="6" strokeLinecap="round" d="M88 34V16c0-5 3-8 8-8" />
      <path
        fill="#e2843f"
        d="M80 82C64 72 56 60 56 47c0-10 7-17 15-17 4 0 7 2 9 5 2-3 5-5 9-5 8 0 15 7 15 17 0 13-8 25-24 35z"
      />
      <path fill="#4a7fb5" d="M77 72c-9-7-14-15-14-23 0-7 4-11 9-11 3 0 5 2 5 5z" />
      <path fill="#c9483c" d="M83 72c9-7 14-15 14-23 0-7-4-11-9-11-3 0-5 2-5 5z" />
    </svg>
  );
}
