/** Tolerant conversion of values from configuration and server; what cannot be converted gives the default. */
export class ConvUtil {
  static toNumber<Default = number>(inputVal: unknown, defaultVal = 0 as Default): number | Default {
    switch (typeof inputVal) {
      case 'number':
        return inputVal;
      case 'boolean':
        return Number(inputVal);
      case 'string': {
        const number = Number.parseFloat(inputVal);
        return Number.isNaN(number) ? defaultVal : number;
      }
      default:
        return defaultVal;
    }
  }

  static toBool<Default = boolean>(inputVal: unknown, defaultVal = false as Default): boolean | Default {
    switch (typeof inputVal) {
      case 'boolean':
        return inputVal;
      case 'number':
        return inputVal !== 0;
      case 'string': {
        const word = inputVal.toLowerCase();
        if (word === 'true' || word === 'false') return word === 'true';
        const number = Number.parseFloat(inputVal);
        return Number.isNaN(number) ? defaultVal : number !== 0;
      }
      default:
        return defaultVal;
    }
  }

  /** Whether there is a value that is neither empty nor 0 nor false; the last two may come as texts. */
  static isSet(value: unknown): boolean {
    return ConvUtil.toBool(value, value != null && value !== '');
  }

  static toString<Default = string>(inputVal: unknown, defaultVal = '' as Default): string | Default {
    return ['string', 'number', 'boolean'].includes(typeof inputVal) ? String(inputVal) : defaultVal;
  }

  /** Texts by state number from, for example, "1:Good,2:Fail"; the last item of a state counts. */
  static toStateMapping(stateMappingString: string, keepCase = false): Record<number, string> {
    const states = ConvUtil.toStateMappingList(stateMappingString, keepCase);
    return Object.fromEntries(states.map(({ key, value }) => [key, value]));
  }

  /** As `toStateMapping`, but in the order of the items and with repeated states. */
  static toStateMappingList(stateMappingString: string, keepCase = false): { key: number; value: string }[] {
    return stateMappingString.split(',').flatMap((item) => {
      const [state = '', text, ...rest] = item.split(':');
      const key = Number.parseFloat(state);
      if (!text || rest.length > 0 || Number.isNaN(key)) return [];
      const value = text.trim();
      return [{ key, value: keepCase ? value : value.toLowerCase() }];
    });
  }
}
