/**
 * Makes the browser move an element's finished picture when its `transform` changes. `will-change` doesn't go that far: with
 * it, each change has the rows looked through and put together again. A paused animation that adds nothing says that the
 * element is moving. Whoever holds a picture cancels the animation when the element has come to rest.
 */
export function holdPicture(element: HTMLElement): Animation {
  const animation = element.animate(
    { transform: ["translateY(0px)", "translateY(0px)"] },
    { duration: 1, fill: "both", composite: "add" },
  );
  animation.pause();
  return animation;
}
