/** Puts a template into the page, where views find it by its id. A page may bring one of its own. */
export function injectTemplateToHtmlBody(id: string, template: string): void {
  if (document.getElementById(id)) return;
  const script = document.createElement('script');
  script.type = 'text/html';
  script.id = id;
  script.text = template;
  document.body.append(script);
}
