/**
 * Makes the browser move an element's finished picture when its `transform` changes. `will-change` isn't enough: each
 * change would still look at all rows and combine them again. A paused animation without an effect tells the browser
 * that the element is moving. Cancel it when the element has stopped.
 */
export function holdPicture(element: HTMLElement): Animation {
  const animation = element.animate(
    { transform: ["translateY(0px)", "translateY(0px)"] },
    { duration: 1, fill: "both", composite: "add" },
  );
  animation.pause();
  return animation;
}
