/** Where the player's files are served: its stylesheet, its icons, itself. */
export const MOTION_PLAYER_FILES = {
  css: '/static/motion/lx-motion.css',
  icons: '/static/motion/lx-motion-icons.js',
  script: '/static/motion/lx-motion.js',
} as const;
