/** The account's small store on this device, as the player hands it to whatever keeps a place or a choice. */
export type PlayerStore = Pick<Storage, "getItem" | "setItem" | "removeItem">;
