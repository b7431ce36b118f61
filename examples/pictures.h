/* Pictures in PGM and PPM files. A program ends when there is something wrong with one. */
#include <stdio.h>
#include <stdlib.h>

/* Reads and writes binary grey and colour pictures as one block of pixels without gaps between
   rows. Errors end the program, so callers get a usable picture or do not continue. Whoever
   receives a picture frees its pixels. */
typedef struct {
    unsigned width, height, channels; /* 1 or 3 bytes a pixel */
    unsigned char* pixels;
} Picture;

static void fail(const char* what, const char* file)
{
    fprintf(stderr, "%s: %s\n", file, what);
    exit(1);
}

static unsigned readNumber(FILE* file)
{
    unsigned number = 0;
    int c = getc(file);
    /* Skips blanks and whole comment lines, which may stand between the numbers of the header. */
    while (c == ' ' || c == '\n' || c == '\t' || c == '\r' || c == '#') {
        if (c == '#')
            while (c != '\n' && c != EOF) c = getc(file);
        c = getc(file);
    }
    /* The loop also consumes the character after the number. After the last header number this is
       the one blank before the pixels, so the reading of the pixels starts at the right byte. The
       limit keeps the value below 1000000, so it cannot overflow. */
    for (; c >= '0' && c <= '9' && number < 100000; c = getc(file)) number = 10 * number + (unsigned)(c - '0');
    return number;
}

static Picture createPicture(unsigned width, unsigned height, unsigned channels)
{
    const Picture picture = {width, height, channels, calloc((size_t)width * height, channels)};
    if (!picture.pixels) fail("needs more memory than there is", "a picture");
    return picture;
}

static Picture readPicture(const char* name)
{
    FILE* file = fopen(name, "rb");
    if (!file) fail("cannot be read", name);
    const int magic = getc(file) == 'P' ? getc(file) : 0;
    const unsigned width = readNumber(file), height = readNumber(file), brightest = readNumber(file);
    if ((magic != '5' && magic != '6') || !width || !height || width > 16384 || height > 16384 || brightest != 255)
        fail("is no PGM or PPM picture of 8 bits a channel", name);
    const Picture picture = createPicture(width, height, magic == '6' ? 3 : 1);
    /* Counts whole rows, so a row cut short is missing too. */
    if (fread(picture.pixels, (size_t)width * picture.channels, height, file) != height) fail("ends too early", name);
    fclose(file);
    return picture;
}

static inline void writePicture(Picture picture, const char* name)
{
    FILE* file = fopen(name, "wb");
    if (!file) fail("cannot be written", name);
    fprintf(file, "P%c\n%u %u\n255\n", picture.channels == 3 ? '6' : '5', picture.width, picture.height);
    fwrite(picture.pixels, (size_t)picture.width * picture.channels, picture.height, file);
    /* A single bar, so the file is closed even after an error. */
    if (ferror(file) | fclose(file)) fail("cannot be written", name);
}
