/** Templates of banners name it; it has nothing to do. */
export class BannerBinding {
  static init(): void {}
}
