import { ShapeLoader } from '#pelori/elements/ShapeLoader.ts';
import { ShapeRegistry } from '#pelori/elements/ShapeRegistry.ts';
import { systemShapes } from '#pelori/shapes/systemShapes.ts';

const TEMPLATES = '../../src/pelori/';
const templates = import.meta.glob<string>('../../src/pelori/**/*.html', {
  query: '?raw',
  import: 'default',
  eager: true,
});

export const SHAPE_NAMES = Object.keys(systemShapes).map((id) => id.split('/')[2] ?? '');

/** Puts a display page, with the templates that it includes, into the page of a test. Its elements are there already. */
export async function openPage(html: string): Promise<void> {
  const include = (text: string): string =>
    text.replace(/<!-- include (\S+) -->/g, (_, file) => include(templates[TEMPLATES + file] ?? ''));
  const { body } = new DOMParser().parseFromString(include(html), 'text/html');
  document.body.replaceWith(document.adoptNode(body));
  ShapeRegistry.loader = new ShapeLoader(systemShapes);
  await new Promise<boolean>((resolve) => ShapeRegistry.loadShapes(SHAPE_NAMES, resolve));
}
