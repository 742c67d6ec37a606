// What the page lets people enter and the server holds them to. Lengths are in UTF-16 code units, as a text box
// counts them. What a character may hold stands in the engine's terms.

export const MAX_SEAT_NAME = 32
export const MAX_GAME_NAME = 60
export const MAX_PASSWORD = 128
export const MAX_CHAT = 1000
export const MAX_MAP_NAME = 60
/** Of what stairs are called. */
export const MAX_SIGN = 40
/** Of what a table calls something on its sheets. */
export const MAX_LABEL = 40
/** And how many things it may call something else. */
export const MAX_LABELS = 200
export const MAX_TOKEN_NAME = 24
/** Of a condition or another effect on somebody in the fight. */
export const MAX_EFFECT_NAME = 40
export const MAX_EFFECT_NOTE = 60
/** Of what somebody uses their reaction for. */
export const MAX_REACTION_NOTE = 60
/** Of a thing that the party finds, or is given. */
export const MAX_THING_NAME = 80
export const MAX_SHOP_NAME = 60
/** Of what experience is handed out for. */
export const MAX_AWARD_REASON = 80
/** Of what a player names by themselves at a new level, such as a subclass from another book. */
export const MAX_OWN_CHOICE = 60

/** Of what people write to the service's staff, and the least that says anything. */
export const MAX_TICKET = { email: 190, subject: 120, body: 4000 }
export const MIN_TICKET = 10

/** The most that a GM can set a table to, the GMs' own included. */
export const MAX_SEATS = 64

/** A token's side, in squares of the grid. */
export const MAX_TOKEN_SIZE = 8
export const NEW_TOKEN_SIZES: readonly number[] = [1, 2, 3, 4]

/** Of a grid, across and down. */
export const MIN_SQUARES = 2
export const MAX_SQUARES = 200
/** A mile, in feet. */
export const MAX_SQUARE_FEET = 5280

/** In one fight: all that a map has tokens for, and some more. */
export const MAX_CREATURES = 250
/** Of all creatures that a table made itself, written out, in characters: as much as its backup can bring back. */
export const MAX_OWN_CREATURES = 8 * 1024 * 1024
