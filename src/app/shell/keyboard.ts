/**
 * The keyboard of a phone lies over the page in most browsers. `--view-top` and `--view-bottom` are the
 * px at both edges that nobody sees meanwhile: what lies over the page keeps between them.
 */
export function keepAboveKeyboard(view = window.visualViewport): void {
  const { style } = document.documentElement;
  const look = () => {
    if (!view) return;
    const { height, offsetTop, scale } = view;
    // Whoever magnifies the page also sees only a part of it.
    const isWhole = scale > 1;
    style.setProperty('--view-top', `${isWhole ? 0 : offsetTop}px`);
    style.setProperty('--view-bottom', `${isWhole ? 0 : innerHeight - height - offsetTop}px`);
  };
  view?.addEventListener('resize', look);
  view?.addEventListener('scroll', look);
}
