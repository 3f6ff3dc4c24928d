import ko from 'knockout';

const PICTURES = new Map([
  ['OK', 'led_green.svg'],
  ['Failed', 'led_red.svg'],
  ['Offline', 'led_yellow.svg'],
]);

export const LedBinding = {
  // Both are set when the shape is loaded
  shapesPath: null,
  name: null,

  update(element, valueAccessor) {
    const picture = PICTURES.get(ko.unwrap(valueAccessor())) ?? 'led_black.svg';
    element.src = `${LedBinding.shapesPath}/${LedBinding.name}/${picture}`;
  },
};
