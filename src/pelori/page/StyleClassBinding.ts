/*
 * Keeps the class string last given on the element itself and compares the next one with it, so
 * that only names given here before are taken off.
 */
import ko, { type MaybeObservable } from 'knockout';

type Classes = string | null | undefined;

/** Gives an element the style classes that the server names; its others stay. */
export class StyleClassBinding {
  /** The element's member that holds the classes last given. */
  static readonly CLASSES_DATA = 'styleclassbinding_classes';

  static update(element: Element, valueAccessor: () => MaybeObservable<Classes>): void {
    StyleClassBinding._setStyleClasses(element, ko.unwrap(valueAccessor()));
  }

  private static _setStyleClasses(elem: Element, styleClasses: Classes): void {
    const previous = StyleClassBinding._getClasses(elem);
    if (previous === styleClasses) return;
    const classes = split(styleClasses);
    // From "a b" to "b c", a goes and c comes, while b is never taken off in between.
    elem.classList.remove(...split(previous).filter((name) => !classes.includes(name)));
    elem.classList.add(...classes);
    StyleClassBinding._setClasses(elem, styleClasses);
  }

  private static _getClasses(elem: Element): Classes {
    return (elem as unknown as Record<string, Classes>)[StyleClassBinding.CLASSES_DATA];
  }

  private static _setClasses(elem: Element, styleClasses: Classes): void {
    (elem as unknown as Record<string, Classes>)[StyleClassBinding.CLASSES_DATA] = styleClasses;
  }
}

function split(classes: Classes): string[] {
  // Spaces at either end leave empty pieces, and classList throws on an empty name.
  return classes?.split(/\s+/).filter(Boolean) ?? [];
}
