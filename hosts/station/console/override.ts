/** Replaces members of an object; getters and setters stay what they are. */
export function override<Target extends object>(
  target: Target,
  members: Partial<Target> & ThisType<Target>,
): Target {
  return Object.defineProperties(target, Object.getOwnPropertyDescriptors(members));
}
