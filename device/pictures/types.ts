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
   * Opens the camera or the gallery, and then lets the user crop a square if the phone can. With
   * `whole` nothing is cropped, for photos of documents. Null if the user went back; "" if the
   * picture has no address.
   */
  choose(from: PictureSource, options?: { whole?: boolean }): Promise<string | null>;
  /**
   * The picture that was chosen after the system had ended the app behind the camera or the
   * gallery. It is returned only once. Null if there is none, or if the phone has lost it, as
   * Android usually does.
   */
  interrupted(): Promise<string | null>;
  /** The square in the middle of a picture, `size` pixels wide. `quality` from 0 to 1. */
  squareJpeg(uri: string, options: { size: number; quality: number }): Promise<SmallJpeg>;
  /** The whole picture, `width` pixels wide. */
  wholeJpeg(uri: string, options: { width: number; quality: number }): Promise<SmallJpeg>;
}
