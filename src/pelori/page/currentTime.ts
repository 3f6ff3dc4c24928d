import ko from 'knockout';

const ticks = ko.observable(0);
let timer: ReturnType<typeof setInterval> | undefined;

/** Beats once a second while somebody reads the time. */
const clock = ko.pureComputed(() => ticks());
clock.subscribe(
  () => {
    timer = setInterval(() => ticks(ticks.peek() + 1), 1000);
  },
  null,
  'awake',
);
clock.subscribe(() => clearInterval(timer), null, 'asleep');

/** ms since 1970, for texts that tell an age: what reads it in a binding or a computed value follows it. */
export function currentTime(): number {
  clock();
  return Date.now();
}
