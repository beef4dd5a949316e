export type PictureSource = 'camera' | 'library';

export interface SmallJpeg {
  /** Without any "data:" before it; "" when the phone could not read the picture, or write it. */
  base64: string;
  uri: string;
}

/** Pictures that the user takes or chooses. */
export interface Pictures {
  requestPermission(from: PictureSource): Promise<{ granted: boolean }>;
  /**
   * Opens the camera or the gallery, then lets the user cut out a square where the phone can; a picture of a
   * paper stays `whole`. Null when the user went back; "" when the picture has no address.
   */
  choose(from: PictureSource, options?: { whole?: boolean }): Promise<string | null>;
  /** What was chosen while the system had ended the app behind the camera or the gallery. Given out once. */
  interrupted(): Promise<string | null>;
  /** The square in the middle of a picture, `size` pixels wide. `quality` from 0 to 1. */
  squareJpeg(uri: string, options: { size: number; quality: number }): Promise<SmallJpeg>;
  /** The whole picture, `width` pixels wide. */
  wholeJpeg(uri: string, options: { width: number; quality: number }): Promise<SmallJpeg>;
}
