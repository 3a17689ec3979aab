/** How rows of the details come and go. */

/** Lets an element unfold to the height of its content, which it keeps afterwards. */
export declare function slideOpen(element: HTMLElement): Animation;

/** Lets an element fold away. `done` may be called twice. */
export declare function slideClose(element: HTMLElement, done?: () => void): Animation;
