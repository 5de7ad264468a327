/** The script that presents a deck. */
export const DECK_PLAYER_SRC = '/static/presentation/presentation-widget.js';
