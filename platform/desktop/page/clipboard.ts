/** Copies a text as if the user had selected it. Chromium permits this only while the user does something in the page. */
export function copyText(text: string): boolean {
  const provide = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    event.clipboardData?.setData('text/plain', text);
  };
  window.addEventListener('copy', provide, { capture: true });
  try {
    return document.execCommand('copy');
  } finally {
    window.removeEventListener('copy', provide, { capture: true });
  }
}
